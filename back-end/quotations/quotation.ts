import type { Fields } from '../http/fields';

/** A quotation stays as it was written; the goods and people in it are looked up when it is read. */
export interface Quotation {
  readonly id: number;
  readonly issuerName: string;
  /** As the till sent it. */
  readonly written: Fields;
}
