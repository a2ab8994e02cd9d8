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
   * The `storedId` of the previous page, if the back end sends its response in several pages. The worker stores a page
   * only after it has stored the previous page without an error.
   */
  readonly after?: string;
  /**
   * As soon as the worker has parsed the page, it sends a reply with this ID. The reply contains the token of the next
   * page.
   */
  readonly requestId: string;
  /** When the page is stored, the worker sends a second reply, with this ID. */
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
