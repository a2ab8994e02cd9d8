import type { TemplateSettings } from '../../core/settings/print-template';
import type { StockChange } from '../../offline/sales/subtract-from-stock';
import type { SaleAnswer } from '../request/sale-request';
import type { SaleNumbers } from './sale-numbers';

/**
 * A sale that the device completes without the back end. The invoice, payment and order numbers are still missing here.
 * `complete` adds them.
 */
export interface DeviceSale {
  /** The database table in which the sale waits for its upload. */
  readonly queue: 'sell' | 'sales';
  readonly registerId: number;
  /** The total with tax, as on the receipt. */
  readonly total: number;
  readonly paymentCount: number;
  /** The settings of the receipt template. */
  readonly settings: TemplateSettings;
  /** The changes to the branch's stock that this sale causes. */
  readonly stock: readonly StockChange[];
  complete(numbers: SaleNumbers): QueuedSale;
}

export interface QueuedSale {
  /**
   * The key of the sale in its database table. In the older API family, this is the printed invoice number. In the
   * newer one, it is the cart ID.
   */
  readonly key: string;
  /** The data of the sale, exactly as it is uploaded later. */
  readonly row: object;
  /** The answer that the back end would have given to an online sale. */
  readonly answer: SaleAnswer;
}
