import { Dexie, type Table } from 'dexie';
import type { Promotion, SimplePromotionRow } from '../../calc/pos-core/promotion/promotion-types';
import { parseJson } from '../../core/storage/parse-json';
import { LocalKey } from '../../core/storage/storage-keys';
import type { Customer } from '../customers/customer';
import type { LayoutCategory } from '../../registers/register-types';
import { type ConfigRow, DATABASE_SCHEMA, DATABASE_VERSION } from './database-schema';
import type { AnswerKind } from './server-answers';
import type { OfflineProductVariant } from '../../products/variant-types';
import { DATABASE_WORKER_ACTION, type WorkerMessage, type WorkerResponse } from './worker-messages';

/** An answer of the back end on its way into the database. */
export interface StoredAnswer {
  readonly id: string;
  /** the token of the next page, known before the rows are stored */
  readonly nextToken: Promise<string | undefined>;
  readonly stored: Promise<void>;
}

/**
 * The device's database of one merchant. Its tables are read directly; whatever takes long is done by a
 * worker with a connection of its own.
 */
export class LocalDatabase extends Dexie {
  private static shared: LocalDatabase | undefined;

  declare readonly customers: Table<Customer, number>;
  declare readonly config: Table<ConfigRow, string>;
  declare readonly offlineProductVariants: Table<OfflineProductVariant, number>;
  declare readonly categories: Table<LayoutCategory, number>;
  declare readonly promotion: Table<Promotion, number>;
  declare readonly offlinePromotions: Table<SimplePromotionRow, number>;
  /** Sales made offline, as the two back ends take them. */
  declare readonly sell: Table<object, string>;
  declare readonly sales: Table<object, string>;

  /** What the worker still owes, by request id. */
  private readonly requests = new Map<string, PromiseWithResolvers<unknown>>();
  private startedWorker: Worker | undefined;

  /**
   * The database of whoever is signed in. Ask for it before each operation: after another merchant
   * signed in, it is another one.
   */
  static getDB(): Promise<LocalDatabase> {
    const schemaName = signedInSchema();
    if (!schemaName) return Promise.reject(new Error('No merchant is signed in.'));
    if (this.shared?.name !== schemaName) {
      void this.shared?.retire();
      this.shared = new LocalDatabase(schemaName);
    }
    return Promise.resolve(this.shared);
  }

  private constructor(schemaName: string) {
    // What this thread writes is on the disk before anybody is told, such as a sale before its receipt.
    super(schemaName, { chromeTransactionDurability: 'strict' });
    this.version(DATABASE_VERSION).stores(DATABASE_SCHEMA);
  }

  /** Whether its merchant is still the one who is signed in. */
  get isCurrent(): boolean {
    return signedInSchema() === this.name;
  }

  /**
   * Has the worker unpack, read and store an answer, which is gone from this thread afterwards. Of several
   * pages each names the one before: they are stored in order, up to the first that fails.
   */
  storeAnswer(answer: ArrayBuffer, kind: AnswerKind, before?: StoredAnswer): StoredAnswer {
    const storedId = crypto.randomUUID();
    const stored = this.answerTo(storedId);
    // Whoever waits for it learns of a failure; a sync that has ended by then doesn't wait.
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

  /** The first customers that a text is found in. Every one may have to be read, so the worker does it. */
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
      this.loseWorker(new Error(`The database worker failed: ${message}`)),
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

  /** Nobody may wait for ever; the next request starts another worker. */
  private loseWorker(reason: Error): void {
    this.startedWorker?.terminate();
    this.startedWorker = undefined;
    for (const { reject } of this.requests.values()) reject(reason);
    this.requests.clear();
  }

  /** Closes once everything that has begun is done. Whoever still comes late opens it again. */
  private async retire(): Promise<void> {
    do {
      await Promise.allSettled([...this.requests.values()].map(({ promise }) => promise));
      // Gets its turn after every transaction that is under way; where it can't run, none is.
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
