import type { ConfigRow } from '../../offline/database/database-schema';
import type { LocalDatabase } from '../../offline/database/local-database';
import type { PaymentKind, PaymentRecord } from './payment-record';

/*
 * Payment records lie in the merchant's own database on the device: it says when it is full, and outlives
 * a sign-out. What is written here is on the disk before the next step begins.
 */

export const keyOf = (kind: PaymentKind, id: string) => `payment/${kind}/${id}`;

/** Whoever reads a kind of payment knows what it was written with. */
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

export function writeRecord(database: LocalDatabase, record: PaymentRecord): Promise<void> {
  const row: ConfigRow = { key: keyOf(record.kind, record.id), value: record };
  return changeDurably(database, (rows) => {
    rows.put(row);
  });
}

/** Forgets a payment, and remembers in the same moment what has to outlive it. */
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

/** Dexie knows one durability for a whole database; that of a single change is asked of the browser itself. */
async function changeDurably(database: LocalDatabase, change: (rows: IDBObjectStore) => void): Promise<void> {
  await database.open();
  const table = database.config.name;
  const transaction = database.backendDB().transaction(table, 'readwrite', { durability: 'strict' });
  const written = new Promise((resolve, reject) => {
    transaction.oncomplete = resolve;
    transaction.onabort = () => reject(transaction.error ?? new Error('A payment wasn’t written down.'));
  });
  change(transaction.objectStore(table));
  await written;
}
