import type { DATABASE_SCHEMA } from './database-schema';
import type { AnswerKind } from './server-answers';

/* The messages between the page and the database worker. They can contain only data, not functions. */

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
  /**
   * The `storedId` of the previous page. This page is stored after the previous one, and only if the previous one was
   * stored without an error.
   */
  readonly after?: string;
  /**
   * The worker sends an answer with this ID as soon as it has parsed the page. This answer contains the token of the
   * next page.
   */
  readonly requestId: string;
  /** The worker sends another answer, with this ID, when the page is stored. */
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
  /** An error that is sent between threads loses its custom name, so the name is sent separately. */
  readonly error?: { readonly name: string; readonly message: string };
}
