import { Service } from '@angular/core';

/** The web view's own store: everything that is not a secret. Values are texts; records are kept as JSON. */
@Service()
export class StorageService {
  setItem(key: string, value: string | number | boolean): void {
    localStorage.setItem(key, String(value));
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
