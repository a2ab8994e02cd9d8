import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import { LocalKey } from './storage-keys';

/**
 * The keys of values that are only copies of data from the back end. If the storage is full, these values are deleted
 * to make room for data that exists only on this device, such as the cart.
 */
const dispensableKeys = [LocalKey.receiptPictures, LocalKey.invoiceDetails];

/**
 * Reads and writes the browser's `localStorage`. Don't use it for secret data. Callers have to convert objects to JSON
 * strings. If the storage is full, `setItem` doesn't throw an error, and the old value stays.
 */
@Service()
export class StorageService {
  /** Emits the key of every value that this app writes or removes. */
  readonly changed = new Subject<string>();
  /** Emits when a value couldn't be stored because the storage is full. */
  readonly overflowed = new Subject<void>();

  /** Returns `false` if the storage is full and the value wasn't stored. */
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
