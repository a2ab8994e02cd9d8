import { Dexie } from 'dexie';
import { DATABASE_SCHEMA, DATABASE_VERSION } from '../../src/offline/database/database-schema';

/*
 * This worker copies a table to an empty IndexedDB database, without the app's own code, and returns how many
 * milliseconds the writing took. The benchmark compares this time with the time that the app needs for the same rows.
 */

addEventListener('message', ({ data: { from, table } }: MessageEvent<{ from: string; table: string }>) => {
  void copy(from, table).then((ms) => postMessage(ms));
});

async function copy(from: string, table: string): Promise<number> {
  const [source, target] = [from, 'bare-write'].map((name) => {
    const database = new Dexie(name);
    database.version(DATABASE_VERSION).stores(DATABASE_SCHEMA);
    return database.table<{ id: number }, number>(table);
  });
  if (!source || !target) return NaN;
  await target.clear();

  let ms = 0;
  let last = -Infinity;
  for (;;) {
    const rows = await source.where(':id').above(last).limit(1000).toArray();
    const start = performance.now();
    await target.bulkPut(rows);
    ms += performance.now() - start;
    if (rows.length < 1000) return ms;
    last = rows.at(-1)?.id ?? Infinity;
  }
}
