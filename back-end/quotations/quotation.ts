import type { Fields } from '../http/fields';

/**
 * A saved quotation. Its prices and quantities stay as they were when the quotation was written. When the app loads a
 * quotation, the response also contains the current data of its products and its customer.
 */
export interface Quotation {
  readonly id: number;
  readonly issuerName: string;
  /** The body of the request with which the app saved the quotation. */
  readonly written: Fields;
}
