import type { DATABASE_SCHEMA } from './database-schema';
import type { AnswerKind } from './server-answers';

/* The messages between the app and the database worker. They can contain only data, not functions. */

export const DATABASE_WORKER_ACTION = { INITIALISE: 'INITIALISE' } as const;

/** The first message to a worker. It says which database to open. */
export interface WorkerInitMessage {
  readonly message: typeof DATABASE_WORKER_ACTION.INITIALISE;
  readonly schemaName: string;
  readonly schema: typeof DATABASE_SCHEMA;
  readonly version: number;
}

export interface WorkerStoreRequest {
  readonly answer: ArrayBuffer;
  readonly kind: AnswerKind;
  /**
   * The `storedId` of the previous page, if the back end sends a long list of products in several pages. The worker
   * only stores this page if it has stored the previous one, so that no products are missing in between.
   */
  readonly after?: string;
  /**
   * The ID of the worker's first reply. The worker sends this reply as soon as it has parsed the back end's response,
   * before it stores the data. The reply contains the token for requesting the next page.
   */
  readonly requestId: string;
  /**
   * The ID of the worker's second reply, which says that the data is stored. The first reply has the ID `requestId`.
   */
  readonly storedId: string;
}

export interface WorkerSearchRequest {
  readonly query: string;
  readonly requestId: string;
}

export type WorkerMessage = WorkerInitMessage | WorkerStoreRequest | WorkerSearchRequest;

export interface WorkerResponse {
  readonly requestId: string;
  readonly response?: unknown;
  /** When a worker sends an `Error` to the app, the browser drops a custom `name`. So the name is sent separately. */
  readonly error?: { readonly name: string; readonly message: string };
}
