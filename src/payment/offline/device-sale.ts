import type { TemplateSettings } from '../../core/settings/print-template';
import type { StockChange } from '../../offline/sales/subtract-from-stock';
import type { SaleAnswer } from '../request/sale-request';
import type { SaleNumbers } from './sale-numbers';

/**
 * A sale that the device completes without the back end. Only its invoice, payment and order numbers are missing, which
 * `complete` adds.
 */
export interface DeviceSale {
  /** The database table in which the sale waits for its upload. */
  readonly queue: 'sell' | 'sales';
  readonly registerId: number;
  /** The total on the receipt. */
  readonly total: number;
  readonly paymentCount: number;
  /** The settings of the receipt template. */
  readonly settings: TemplateSettings;
  /** What the sale takes from the stock of the branch. */
  readonly stock: readonly StockChange[];
  complete(numbers: SaleNumbers): QueuedSale;
}

export interface QueuedSale {
  /**
   * The key of the sale in its table: the printed invoice number for the older API family, the cart ID for the newer
   * one.
   */
  readonly key: string;
  /** Exactly the data that is uploaded later. */
  readonly row: object;
  /** The answer that the back end would have given to an online sale. */
  readonly answer: SaleAnswer;
}
