import { Dexie, type Table } from 'dexie';
import type { Promotion, SimplePromotionRow } from '../../calc/pos-core/promotion/promotion-types';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import type { OfflineProductVariant } from '../../products/variant-types';
import type { LayoutCategory } from '../../registers/register-types';
import type { Customer } from '../customers/customer';
import { type ConfigRow, DATABASE_SCHEMA, DATABASE_VERSION } from './database-schema';
import type { AnswerKind } from './server-answers';
import { DATABASE_WORKER_ACTION, type WorkerMessage, type WorkerResponse } from './worker-messages';

/**
 * A response from the back end that is being stored in the database. `storeAnswer` returns this object, so that the
 * caller can wait until the response is stored.
 */
export interface StoredAnswer {
  readonly id: string;
  /**
   * The token for requesting the next page, or `undefined` if this is the last page. The token is available before the
   * rows of this page are stored, so that the next page can already be downloaded in the meantime.
   */
  readonly nextToken: Promise<string | undefined>;
  readonly stored: Promise<void>;
}

/**
 * The database of one merchant on this device. For quick operations, use the tables directly. Slow operations, such as
 * searching all customers, have their own methods, which use a worker.
 */
export class LocalDatabase extends Dexie {
  private static shared: LocalDatabase | undefined;

  declare readonly customers: Table<Customer, number>;
  declare readonly config: Table<ConfigRow, string>;
  declare readonly offlineProductVariants: Table<OfflineProductVariant, number>;
  declare readonly categories: Table<LayoutCategory, number>;
  declare readonly promotion: Table<Promotion, number>;
  declare readonly offlinePromotions: Table<SimplePromotionRow, number>;
  /**
   * Offline sales that haven't been uploaded yet. The back end has two APIs for sales: `sell` contains the sales for
   * the older API, and `sales` contains the sales for the newer API.
   */
  declare readonly sell: Table<object, string>;
  declare readonly sales: Table<object, string>;

  /** The requests that the database worker hasn't answered yet, by request ID. */
  private readonly requests = new Map<string, PromiseWithResolvers<unknown>>();
  private startedWorker: Worker | undefined;

  /**
   * Returns the database of the signed-in merchant. Call this before each operation instead of keeping the result,
   * because another merchant may have signed in since the last operation.
   */
  static getDB(): Promise<LocalDatabase> {
    const schemaName = signedInSchema();
    if (!schemaName) return Promise.reject(new Error('No merchant is signed in.'));
    if (this.shared?.name !== schemaName) {
      void this.shared?.closeWhenIdle();
      this.shared = new LocalDatabase(schemaName);
    }
    return Promise.resolve(this.shared);
  }

  private constructor(schemaName: string) {
    // With `strict`, a write ends only when the data is on the disk. A sale, for example, has to be safely stored
    // before its receipt is printed.
    super(schemaName, { chromeTransactionDurability: 'strict' });
    this.version(DATABASE_VERSION).stores(DATABASE_SCHEMA);
  }

  /** Whether this database belongs to the signed-in merchant. */
  get isCurrent(): boolean {
    return signedInSchema() === this.name;
  }

  /**
   * Sends a response of the back end to the worker, which decompresses, parses and stores it. The bytes are transferred
   * to the worker and not copied, so the caller can't use `answer` afterwards.
   *
   * If the back end sends its response in several pages, pass the result for the previous page as `before`. The worker
   * then stores the pages in order. If one page fails, the following pages aren't stored.
   */
  storeAnswer(answer: ArrayBuffer, kind: AnswerKind, before?: StoredAnswer): StoredAnswer {
    const storedId = crypto.randomUUID();
    const stored = this.answerTo(storedId);
    // Callers that await `stored` get the error if storing fails. But a sync that was stopped early doesn't await it.
    // Without this `catch`, the browser would then report the error as unhandled.
    stored.catch(() => undefined);
    return {
      id: storedId,
      nextToken: this.request(
        (requestId) => ({ after: before?.id, answer, kind, requestId, storedId }),
        [answer],
      ) as Promise<string | undefined>,
      stored: stored as Promise<void>,
    };
  }

  /**
   * Finds customers by their name, code or phone number. The search runs in the worker, because it may have to read all
   * customers.
   */
  searchCustomers(query: string): Promise<Customer[]> {
    return this.request((requestId) => ({ query, requestId })) as Promise<Customer[]>;
  }

  private request(
    message: (requestId: string) => WorkerMessage,
    transfer: Transferable[] = [],
  ): Promise<unknown> {
    const requestId = crypto.randomUUID();
    this.worker.postMessage(message(requestId), transfer);
    return this.answerTo(requestId);
  }

  private answerTo(requestId: string): Promise<unknown> {
    const answer = Promise.withResolvers<unknown>();
    this.requests.set(requestId, answer);
    return answer.promise;
  }

  private get worker(): Worker {
    return (this.startedWorker ??= this.startWorker());
  }

  private startWorker(): Worker {
    const worker = new Worker(new URL('./database.worker', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data }: MessageEvent<WorkerResponse>) => this.settle(data));
    worker.addEventListener('error', ({ message }) =>
      this.failWorker(new Error(`The database worker failed: ${message}`)),
    );
    const message: WorkerMessage = {
      message: DATABASE_WORKER_ACTION.INITIALISE,
      schemaName: this.name,
      schema: DATABASE_SCHEMA,
      version: DATABASE_VERSION,
    };
    worker.postMessage(message);
    return worker;
  }

  private settle({ requestId, response, error }: WorkerResponse): void {
    const request = this.requests.get(requestId);
    this.requests.delete(requestId);
    if (error) request?.reject(Object.assign(new Error(error.message), { name: error.name }));
    else request?.resolve(response);
  }

  /**
   * Rejects all requests that the worker hasn't answered yet, because a worker that has failed never answers them. The
   * next request starts a new worker.
   */
  private failWorker(reason: Error): void {
    this.startedWorker?.terminate();
    this.startedWorker = undefined;
    for (const { reject } of this.requests.values()) reject(reason);
    this.requests.clear();
  }

  /**
   * Closes the database when all operations in progress have ended. The next operation opens the database again
   * automatically.
   */
  private async closeWhenIdle(): Promise<void> {
    do {
      await Promise.allSettled([...this.requests.values()].map(({ promise }) => promise));
      // Wait for the transactions in progress: this empty transaction uses all tables, so it starts only after them. If
      // the database can't be opened, the empty transaction fails. There is nothing to wait for in this case, so ignore
      // the error.
      await this.transaction('rw', this.tables, () => undefined).catch(() => undefined);
    } while (this.requests.size > 0);
    this.startedWorker?.terminate();
    this.startedWorker = undefined;
    this.close({ disableAutoOpen: false });
  }
}

function signedInSchema(): string | null {
  return parseJson<string>(localStorage.getItem(LocalKey.userSchema));
}
