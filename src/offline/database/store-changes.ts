import type { Dexie, Table } from 'dexie';
import type { ConfigRow } from './database-schema';
import type { TableChanges } from './server-answers';

/** Few enough that whoever reads the table meanwhile doesn't notice, enough that writing isn't held up. */
const BATCH_SIZE = 1000;

/**
 * Stores what an answer changes, a batch at a time. The marker is part of the last batch: it never says
 * that rows are there which aren't.
 */
export async function storeChanges(database: Dexie, changes: TableChanges): Promise<void> {
  const { marker, put } = changes;
  const table: Table<object, number> = database.table(changes.table);
  const config: Table<ConfigRow, string> = database.table('config');
  const remove = changes.replacesAll ? await otherIds(table, put) : changes.remove;

  let stored = 0;
  for (; put.length - stored > BATCH_SIZE; stored += BATCH_SIZE) {
    await table.bulkPut(put.slice(stored, stored + BATCH_SIZE));
  }
  await database.transaction('rw', marker ? [table, config] : [table], async () => {
    await table.bulkPut(put.slice(stored));
    if (remove.length > 0) await table.bulkDelete([...remove]);
    if (marker) await config.put(marker);
  });
}

/** Rows that an interrupted load has left behind, or another location. */
async function otherIds(table: Table<object, number>, rows: TableChanges['put']): Promise<number[]> {
  const ids = new Set(rows.map(({ id }) => id));
  return (await table.toCollection().primaryKeys()).filter((id) => !ids.has(id));
}
