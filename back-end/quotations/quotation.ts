import type { Fields } from '../http/fields';

/**
 * A saved quotation. It is stored as it was written, but answers show the current data of its products and customer.
 */
export interface Quotation {
  readonly id: number;
  readonly issuerName: string;
  /** The body of the request with which the app saved the quotation. */
  readonly written: Fields;
}
