import type { Fields } from '../http/fields';

export interface StoredDocument {
  readonly id: string;
  /** The fields of the document. Times are stored as `{ $time: '2024-03-05T09:00:00.000Z' }`. */
  readonly data: Fields;
}
