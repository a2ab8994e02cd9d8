import type { Dexie, Table } from 'dexie';
import type { OfflineProductVariant } from '../../products/variant-types';
import { putLowered } from '../sales/waiting-stock';
import type { ConfigRow } from './database-schema';
import type { TableChanges } from './server-answers';

/** Whoever reads the table meanwhile waits for two batches. Larger ones are hardly faster. */
const BATCH_SIZE = 30;

/** Stores what an answer changes. The marker comes last: it never says that rows are there which aren't. */
export async function storeChanges(database: Dexie, changes: TableChanges): Promise<void> {
  const { marker, put } = changes;
  const table: Table<object, number> = database.table(changes.table);
  const config: Table<ConfigRow, string> = database.table('config');
  const remove = changes.replacesAll ? await otherIds(table, put) : changes.remove;

  if (table.name === 'offlineProductVariants') {
    await inBatches(database, [table.name, config.name], put as OfflineProductVariant[], putLowered);
  } else {
    await inBatches(database, [table.name], put, (transaction, rows) => {
      for (const row of rows) transaction.objectStore(table.name).put(row);
    });
  }
  await inBatches(database, [table.name], remove, (transaction, ids) => {
    for (const id of ids) transaction.objectStore(table.name).delete(id);
  });
  if (marker) await config.put(marker);
}

/** Rows that an interrupted load has left behind, or another location. */
async function otherIds(table: Table<object, number>, rows: TableChanges['put']): Promise<number[]> {
  const ids = new Set(rows.map(({ id }) => id));
  return (await table.toCollection().primaryKeys()).filter((id) => !ids.has(id));
}

/** Writes to the browser's database itself: Dexie would keep account of each row for live queries. */
async function inBatches<Item>(
  database: Dexie,
  tableNames: string[],
  items: readonly Item[],
  write: (transaction: IDBTransaction, batch: readonly Item[]) => void,
): Promise<void> {
  await database.open();
  const store = (batch: readonly Item[]) => {
    const transaction = database.backendDB().transaction(tableNames, 'readwrite', { durability: 'relaxed' });
    write(transaction, batch);
    return new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('The database has stopped writing.'));
    });
  };
  // While one is written the next is on its way.
  let before: Promise<void> = Promise.resolve();
  for (let done = 0; done < items.length; done += BATCH_SIZE) {
    const next = store(items.slice(done, done + BATCH_SIZE));
    // Its failure is thrown in its turn.
    next.catch(() => undefined);
    await before;
    before = next;
  }
  await before;
}
