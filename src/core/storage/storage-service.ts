import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import { LocalKey } from './storage-keys';

/** Copies of what the back end has. They give way to what only this device knows, such as the cart. */
const dispensableKeys = [LocalKey.receiptPictures, LocalKey.invoiceDetails];

/**
 * The web view's own store: everything that is not a secret. Values are texts; records are kept as JSON.
 * A full store doesn't stop the till: where a value finds no room, the old one stays.
 */
@Service()
export class StorageService {
  /** The key of every value that this app has written or removed. */
  readonly changed = new Subject<string>();
  /** A value found no room. */
  readonly overflowed = new Subject<void>();

  /** Whether the value found room. */
  setItem(key: string, value: string | number | boolean): boolean {
    const isStored = this.tryWriting(key, String(value));
    this.changed.next(key);
    return isStored;
  }

  getItem(key: string): string | null {
    return localStorage.getItem(key);
  }

  removeItem(key: string): void {
    localStorage.removeItem(key);
    this.changed.next(key);
  }

  clearStorage(): void {
    localStorage.clear();
  }

  private tryWriting(key: string, value: string): boolean {
    try {
      this.write(key, value);
      return true;
    } catch (error) {
      console.error(`set ${key}:`, error);
      this.overflowed.next();
      return false;
    }
  }

  private write(key: string, value: string): void {
    try {
      localStorage.setItem(key, value);
    } catch {
      for (const dispensable of dispensableKeys) localStorage.removeItem(dispensable);
      localStorage.setItem(key, value);
    }
  }
}
