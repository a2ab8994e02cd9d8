import type { TemplateSettings } from '../../core/settings/print-template';
import type { StockChange } from '../../offline/sales/subtract-from-stock';
import type { SaleAnswer } from '../request/sale-request';
import type { SaleNumbers } from './sale-numbers';

/**
 * A sale that the device completes without the back end. The invoice, payment and order numbers are still missing here.
 * `complete` adds them.
 */
export interface DeviceSale {
  /**
   * The database table in which the sale waits for its upload: "sell" for the back end's older API, "sales" for the
   * newer API.
   */
  readonly queue: 'sell' | 'sales';
  readonly registerId: number;
  /** The total with tax, as on the receipt. */
  readonly total: number;
  readonly paymentCount: number;
  readonly settings: TemplateSettings;
  readonly stock: readonly StockChange[];
  complete(numbers: SaleNumbers): QueuedSale;
}

export interface QueuedSale {
  /**
   * The key of the sale in its database table: the printed invoice number for the back end's older API, or the cart ID
   * for the newer API.
   */
  readonly key: string;
  /** The data of the sale as the device stores it. The upload sends this data without changes. */
  readonly row: object;
  /** The answer that the back end would have given if the sale had been made online. */
  readonly answer: SaleAnswer;
}
