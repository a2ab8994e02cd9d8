import type { LocalDatabase } from '../../offline/database/local-database';

/**
 * `hasStorageSpace` writes this many rows of this size to the database as a test. If there is room for them, there is
 * also room for the next sale, which usually needs much less space.
 */
const ROWS = 4;
const ROW_BYTES = 60_000;

/**
 * Returns whether the device has room for another sale. To find out, this function writes test data and deletes it
 * again, because browsers don't report the free space reliably.
 */
export async function hasStorageSpace(database: LocalDatabase): Promise<boolean> {
  const { config } = database;
  const keys = Array.from({ length: ROWS }, (_, row) => `room/${row}`);
  try {
    await database.transaction('rw', config, async () => {
      await config.bulkPut(keys.map((key) => ({ key, value: new Uint8Array(ROW_BYTES) })));
      await config.bulkDelete(keys);
    });
    return true;
  } catch (error) {
    console.error('Test data could not be written to the database. The device may be out of storage.', error);
    return false;
  }
}
