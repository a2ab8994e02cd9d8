import type { DATABASE_SCHEMA } from './database-schema';
import type { AnswerKind } from './server-answers';

/* What the page and the database worker tell each other: data only. */

export const DATABASE_WORKER_ACTION = { INITIALISE: 'INITIALISE' } as const;

/** The first message to a worker: which database to open. */
export interface WorkerInitMessage {
  readonly message: typeof DATABASE_WORKER_ACTION.INITIALISE;
  readonly schemaName: string;
  readonly schema: typeof DATABASE_SCHEMA;
  readonly version: number;
}

/** An answer of the back end, as it came, to be read and stored. */
export interface WorkerStoreRequest {
  readonly answer: ArrayBuffer;
  readonly kind: AnswerKind;
  /** `storedId` of the page before: this one is stored after it, and not at all when that failed */
  readonly after?: string;
  /** answered with the token of the next page as soon as this one is read */
  readonly requestId: string;
  /** answered once everything is stored */
  readonly storedId: string;
}

/** A text to be looked for in every customer. */
export interface WorkerSearchRequest {
  readonly query: string;
  readonly requestId: string;
}

export type WorkerMessage = WorkerInitMessage | WorkerStoreRequest | WorkerSearchRequest;

export interface WorkerResponse {
  readonly requestId: string;
  readonly response?: unknown;
  /** An error itself loses its name on the way. */
  readonly error?: { readonly name: string; readonly message: string };
}
