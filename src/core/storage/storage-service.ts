import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/**
 * The web view's own store: everything that is not a secret. Values are texts; records are kept as JSON.
 * A full store doesn't stop the till: what finds no room is logged, and the old value stays.
 */
@Service()
export class StorageService {
  /** The keys that this app writes, as they are written. */
  readonly written = new Subject<string>();

  setItem(key: string, value: string | number | boolean): void {
    try {
      localStorage.setItem(key, String(value));
    } catch (error) {
      console.error(`set ${key}:`, error);
    }
    this.written.next(key);
  }

  getItem(key: string): string | null {
    return localStorage.getItem(key);
  }

  removeItem(key: string): void {
    localStorage.removeItem(key);
  }

  clearStorage(): void {
    localStorage.clear();
  }
}
