import type { SaleAnswer } from '../payment/request/sale-request';

/** The customer's receipt. It is never waited for: a sale is over whatever a printer does. */
export function printReceipt(_sale: SaleAnswer): void {
  // Receipts aren't drawn yet.
}
