import { Service } from '@angular/core';
import { LocalDatabase } from './local-database';

/** Stores single values by key, such as how far a sync has come, or the last number used offline. */
@Service()
export class ConfigStoreService {
  async setConfigration(key: string, value: unknown): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.put({ key, value });
  }

  /** Returns `null` if the key has no value. */
  async getConfigration<T>(key: string): Promise<T | null> {
    const { config } = await LocalDatabase.getDB();
    const row = await config.get(key);
    // Each key is written in only one place, so its readers know the type of the value.
    return row === undefined ? null : (row.value as T);
  }

  /** @deprecated The app itself doesn't use this, but other code may. */
  async deleteConfigration(key: string): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.delete(key);
  }
}
