import type { SaleAnswer } from '../request/sale-request';
import type { TemplateSettings } from '../../core/settings/print-template';
import type { StockChange } from '../../offline/sales/take-from-stock';
import type { SaleNumbers } from './sale-numbers';

/** A sale that the device completes by itself; only its numbers are missing. */
export interface DeviceSale {
  /** the table where it waits for the back end */
  readonly queue: 'sell' | 'sales';
  readonly registerId: number;
  /** as the receipt says it */
  readonly total: number;
  readonly paymentCount: number;
  /** of the receipt */
  readonly settings: TemplateSettings;
  /** what it takes from the location's stock */
  readonly stock: readonly StockChange[];
  complete(numbers: SaleNumbers): QueuedSale;
}

export interface QueuedSale {
  /** its key in the queue: the printed number of an older sale, the id of a newer one */
  readonly key: string;
  /** exactly what is uploaded */
  readonly row: object;
  /** what an online sale would have been answered */
  readonly answer: SaleAnswer;
}
