import type { LocalDatabase } from '../../offline/database/local-database';

/** Far more than a sale takes, in rows of a usual size. */
const ROWS = 4;
const ROW_BYTES = 60_000;

/** Whether the device can store another sale. Browsers give no figure to rely on, so it is tried. */
export async function hasRoom(database: LocalDatabase): Promise<boolean> {
  const { config } = database;
  const keys = Array.from({ length: ROWS }, (_, row) => `room/${row}`);
  try {
    await database.transaction('rw', config, async () => {
      await config.bulkPut(keys.map((key) => ({ key, value: new Uint8Array(ROW_BYTES) })));
      await config.bulkDelete(keys);
    });
    return true;
  } catch (error) {
    console.error('Nothing can be stored on this device.', error);
    return false;
  }
}
