import type { Fields } from '../http/fields';

export interface StoredDocument {
  readonly id: string;
  /** Timestamps are kept and sent as `{ $time: ISO text }`. */
  readonly data: Fields;
}
