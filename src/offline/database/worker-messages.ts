import type { DATABASE_SCHEMA } from './database-schema';
import type { AnswerKind } from './server-answers';

/* The messages between the page and the database worker. They can contain only data, no functions. */

export const DATABASE_WORKER_ACTION = { INITIALISE: 'INITIALISE' } as const;

/** The first message to a worker. It says which database to open. */
export interface WorkerInitMessage {
  readonly message: typeof DATABASE_WORKER_ACTION.INITIALISE;
  readonly schemaName: string;
  readonly schema: typeof DATABASE_SCHEMA;
  readonly version: number;
}

/** Asks the worker to parse and store an answer of the back end. */
export interface WorkerStoreRequest {
  readonly answer: ArrayBuffer;
  readonly kind: AnswerKind;
  /** `storedId` of the previous page. This page is stored after the previous one, and not at all if that one failed. */
  readonly after?: string;
  /**
   * The ID of the answer that contains the token of the next page. The worker sends it as soon as it has parsed this
   * page.
   */
  readonly requestId: string;
  /** The ID of the answer that the worker sends when everything is stored. */
  readonly storedId: string;
}

/** Asks the worker to find the customers that match a text. */
export interface WorkerSearchRequest {
  readonly query: string;
  readonly requestId: string;
}

export type WorkerMessage = WorkerInitMessage | WorkerStoreRequest | WorkerSearchRequest;

export interface WorkerResponse {
  readonly requestId: string;
  readonly response?: unknown;
  /** An `Error` loses its custom name in a message between threads, so the name is sent separately. */
  readonly error?: { readonly name: string; readonly message: string };
}
