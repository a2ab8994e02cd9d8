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
   * The back end sends a long list of products in several pages. This is the `storedId` of the previous page. If the
   * worker couldn't store the previous page, it doesn't store this page either.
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
