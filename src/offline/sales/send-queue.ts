import { HttpErrorResponse } from '@angular/common/http';
import { type Observable, timeout } from 'rxjs';
import type { LocalDatabase } from '../database/local-database';
import { MerchantLeftError, type MerchantRun } from '../merchant-run';
import { waitingStockKey } from './waiting-stock';

const BATCH_LIMIT_MS = 60_000;

/**
 * HTTP statuses with which the back end may refuse a whole batch because of a single sale. After such a response, the
 * sales of the batch are uploaded one by one.
 */
const contentErrorStatuses = [400, 413, 422, 500];

/**
 * A queue of offline sales that still have to be uploaded, and how to upload them. Each of the back end's two sales
 * APIs has its own queue.
 */
export interface SaleQueue {
  readonly table: LocalDatabase['sell'];
  readonly batchSize: number;
  /**
   * Uploads a batch of sales. The response contains a value for each sale, in the same order: `true` if the back end
   * has stored the sale.
   */
  readonly send: (sales: readonly object[]) => Observable<readonly boolean[]>;
  /**
   * Prepares the waiting sales for their upload, for example by registering their invoice numbers with the back end.
   * Receives the keys of the waiting sales, and returns the keys of those that are ready. The others stay in the queue.
   */
  readonly prepare?: (keys: readonly string[]) => Promise<readonly string[]>;
}

interface QueuedRow {
  readonly key: string;
  readonly sale: object;
}

/**
 * Tries to upload each sale in the queue once, including sales that are added in the meantime. Sales that the back end
 * has stored are deleted from the queue, and the others stay. Returns `false` if the upload should be repeated soon,
 * for example because the network was lost.
 */
export async function sendQueue(run: MerchantRun, queue: SaleQueue): Promise<boolean> {
  const { table, batchSize } = queue;
  const tried = new Set<string>();
  let isSent = true;
  for (;;) {
    const keys = (await table.toCollection().primaryKeys()).filter((key) => !tried.has(key));
    if (keys.length === 0) return isSent;
    for (const key of keys) tried.add(key);

    const allowed = queue.prepare ? await queue.prepare(keys) : keys;
    if (allowed.length < keys.length) isSent = false;
    for (let done = 0; done < allowed.length; done += batchSize) {
      const rows = await readRows(table, allowed.slice(done, done + batchSize));
      if (!(await sendBatch(run, queue, rows))) isSent = false;
    }
  }
}

/**
 * Reads the sales one after the other. They are large records, and reading them all at once would block the page while
 * a cashier is selling.
 */
async function readRows(table: SaleQueue['table'], keys: readonly string[]): Promise<QueuedRow[]> {
  const rows: QueuedRow[] = [];
  await table
    .where(':id')
    .anyOf([...keys])
    .each((sale, { primaryKey: key }) => void rows.push({ key, sale }));
  return rows;
}

async function sendBatch(run: MerchantRun, queue: SaleQueue, rows: readonly QueuedRow[]): Promise<boolean> {
  try {
    const answer = queue.send(rows.map(({ sale }) => sale)).pipe(timeout(BATCH_LIMIT_MS));
    const stored = await run.request(answer);
    const [accepted, refused] = [true, false].map((wanted) =>
      rows.filter((_, position) => (stored[position] === true) === wanted).map(({ key }) => key),
    );
    await removeStored(run.database, queue.table, accepted ?? []);
    if (refused?.length)
      console.warn('The back end has refused these offline sales. The app will send them again:', refused);
    return true;
  } catch (error) {
    if (error instanceof MerchantLeftError) throw error;
    console.error('Error while syncing offline invoices: ', error);
    if (!isAboutContent(error)) return false;
    if (rows.length > 1) for (const row of rows) await sendBatch(run, queue, [row]);
    return true;
  }
}

/**
 * Deletes uploaded sales from the device, together with their quantities in `config`. Until a sale is uploaded, the
 * back end's stock figures don't include it, so the device subtracts its quantities itself. After the upload, these
 * quantities would be subtracted twice.
 */
function removeStored(
  { config }: LocalDatabase,
  table: SaleQueue['table'],
  keys: readonly string[],
): Promise<void> {
  return config.db.transaction('rw', table, config, async () => {
    await table.bulkDelete([...keys]);
    await config.bulkDelete(keys.map(waitingStockKey));
  });
}

function isAboutContent(error: unknown): boolean {
  return error instanceof HttpErrorResponse && contentErrorStatuses.includes(error.status);
}
