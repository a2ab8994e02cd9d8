import type { Dexie, Table } from 'dexie';
import type { OfflineProductVariant } from '../../products/variant-types';
import { putMinusWaitingSales } from '../sales/waiting-stock';
import type { ConfigRow } from './database-schema';
import type { TableChanges } from './server-answers';

/**
 * The number of rows that a sync writes in one transaction. A search has to wait while a transaction is writing, so
 * each transaction writes only a few rows. Larger transactions would hardly make the sync faster.
 */
const BATCH_SIZE = 30;

/**
 * Writes the changes to the database. The progress of the sync (`marker`) is written last. If it were written first and
 * the app were then closed, the next sync would skip the missing rows.
 */
export async function storeChanges(database: Dexie, changes: TableChanges): Promise<void> {
  const { marker, put } = changes;
  const table: Table<object, number> = database.table(changes.table);
  const config: Table<ConfigRow, string> = database.table('config');
  const remove = changes.replacesAll ? await otherIds(table, put) : changes.remove;

  if (table.name === 'offlineProductVariants') {
    await inBatches(
      database,
      [table.name, config.name],
      put as OfflineProductVariant[],
      putMinusWaitingSales,
    );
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

/**
 * Returns the IDs of stored rows that aren't in the back end's complete list. These rows are left over from an
 * interrupted sync or from another location, and have to be deleted.
 */
async function otherIds(table: Table<object, number>, rows: TableChanges['put']): Promise<number[]> {
  const ids = new Set(rows.map(({ id }) => id));
  return (await table.toCollection().primaryKeys()).filter((id) => !ids.has(id));
}

/**
 * Writes the items in several small transactions. Uses IndexedDB directly, because Dexie would spend time on tracking
 * every row for its live queries.
 */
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
      transaction.onabort = () => reject(transaction.error ?? new Error('The database has aborted a write.'));
    });
  };
  // Queue the next batch while the current one is being written, so that the database is never idle.
  let before: Promise<void> = Promise.resolve();
  for (let done = 0; done < items.length; done += BATCH_SIZE) {
    const next = store(items.slice(done, done + BATCH_SIZE));
    // If `next` fails, the loop throws the error in its next round. Without this `catch`, the browser would already
    // have reported the error as unhandled by then.
    next.catch(() => undefined);
    await before;
    before = next;
  }
  await before;
}
