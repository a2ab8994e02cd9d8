import { Service } from '@angular/core';
import { LocalDatabase } from './local-database';

/** Markers under a name: where syncs go on, the last numbers used offline. */
@Service()
export class ConfigStoreService {
  async setConfigration(key: string, value: unknown): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.put({ key, value });
  }

  /** Null for a key that was never written. */
  async getConfigration<T>(key: string): Promise<T | null> {
    const { config } = await LocalDatabase.getDB();
    const row = await config.get(key);
    // Each key has one writer, and its readers know what that writes.
    return row === undefined ? null : (row.value as T);
  }

  async deleteConfigration(key: string): Promise<void> {
    const { config } = await LocalDatabase.getDB();
    await config.delete(key);
  }
}
