import { Service } from '@angular/core';
import { LocalDatabase } from './local-database';

/** Stores single values in the device's database, for example the progress of a sync. */
@Service()
export class ConfigStoreService {
  async setConfigration(key: string, value: unknown): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.put({ key, value });
  }

  async getConfigration<T>(key: string): Promise<T | null> {
    const { config } = await LocalDatabase.getDB();
    const row = await config.get(key);
    // The type isn't checked. The caller has to know which type is stored under this key.
    return row === undefined ? null : (row.value as T);
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  async deleteConfigration(key: string): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.delete(key);
  }
}
