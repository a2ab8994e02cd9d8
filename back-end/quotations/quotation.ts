import type { Fields } from '../http/fields';

/** A saved quotation. Its prices stay the same, even if the products change later. */
export interface Quotation {
  readonly id: number;
  readonly issuerName: string;
  /** The body of the request with which the app saved the quotation. */
  readonly written: Fields;
}
