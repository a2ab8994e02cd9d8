import { inject, Service } from '@angular/core';
import { SecureStore } from '../../platform/device/secure-store';

/**
 * Stores secret data encrypted: tokens, credentials and the signed-in user. The methods never reject. A value that
 * can't be read counts as missing, so at worst the user has to sign in again.
 */
@Service()
export class SecureStorageService {
  private readonly store = inject(SecureStore);

  async setItem(key: string, value: string): Promise<void> {
    await this.store.set(key, value).catch((error: unknown) => console.error(`set ${key}:`, error));
  }

  async getItem(key: string): Promise<string | null> {
    try {
      return await this.store.get(key);
    } catch (error) {
      console.error(`get ${key}:`, error);
      return null;
    }
  }

  async removeItem(key: string): Promise<void> {
    await this.store.remove(key).catch((error: unknown) => console.error(`remove ${key}:`, error));
  }

  async clearStorage(): Promise<void> {
    await this.store.clear().catch((error: unknown) => console.error('clear storage:', error));
  }
}
