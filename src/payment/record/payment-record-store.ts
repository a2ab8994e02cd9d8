import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import type { PaymentKind, PaymentRecord } from './payment-record';

/*
 * A payment record is the stored state of a payment that isn't settled yet. It is written to the disk before the next
 * step of the payment begins. If the device is full, writing the record fails and the payment stops, so that no card is
 * charged without a record.
 *
 * The records are in the merchant's database on the device. They stay there when the user signs out.
 */

export const keyOf = (kind: PaymentKind, id: string) => `payment/${kind}/${id}`;

/**
 * Reads all payment records of one kind. Their content isn't checked: `Request` and `Answer` have to be the types with
 * which the records were stored.
 */
export async function readRecords<Request, Answer>(
  database: LocalDatabase,
  kind: PaymentKind,
): Promise<PaymentRecord<Request, Answer>[]> {
  const rows = await database.config.where('key').startsWith(keyOf(kind, '')).toArray();
  return rows.map(({ value }) => value as PaymentRecord<Request, Answer>);
}

export async function readRecord<Request, Answer>(
  database: LocalDatabase,
  kind: PaymentKind,
  id: string,
): Promise<PaymentRecord<Request, Answer> | undefined> {
  const row = await database.config.get(keyOf(kind, id));
  return row?.value as PaymentRecord<Request, Answer> | undefined;
}

export function rowOf(record: PaymentRecord): ConfigRow {
  return { key: keyOf(record.kind, record.id), value: record };
}

export function writeRecord(database: LocalDatabase, record: PaymentRecord): Promise<void> {
  return changeDurably(database, (rows) => {
    rows.put(rowOf(record));
  });
}

/**
 * Deletes the record of a payment and stores `notes`. The notes are rows with data that the device still needs after
 * the payment, such as a receipt that has to be printed. Both changes are made in one transaction, so that this data
 * isn't lost if the app crashes.
 */
export function deleteRecord(
  database: LocalDatabase,
  { kind, id }: PaymentRecord,
  notes: readonly ConfigRow[] = [],
): Promise<void> {
  return changeDurably(database, (rows) => {
    rows.delete(keyOf(kind, id));
    for (const note of notes) rows.put(note);
  });
}

/**
 * Changes the `config` table, and resolves once the change is on the disk. Dexie can only set the durability of a whole
 * database, so this function opens an IndexedDB transaction itself.
 */
async function changeDurably(database: LocalDatabase, change: (rows: IDBObjectStore) => void): Promise<void> {
  await database.open();
  const table = database.config.name;
  const transaction = database.backendDB().transaction(table, 'readwrite', { durability: 'strict' });
  const written = new Promise((resolve, reject) => {
    transaction.oncomplete = resolve;
    transaction.onabort = () => reject(transaction.error ?? new Error('A payment could not be stored.'));
  });
  change(transaction.objectStore(table));
  await written;
}
