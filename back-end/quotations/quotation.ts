import type { Fields } from '../http/fields';

/**
 * A saved quotation. Its prices and quantities never change. Answers also contain the current data of the products and
 * the customer.
 */
export interface Quotation {
  readonly id: number;
  readonly issuerName: string;
  /** The body of the request with which the app saved the quotation. */
  readonly written: Fields;
}
