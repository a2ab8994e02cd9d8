import { isNewer } from '../../reborn-invoice';
import type { SoldInvoice } from './sold-invoice';

/** A line with digital gift cards. They can't be returned, because the customer knows their codes. */
export interface DigitalLine {
  readonly lineId: number;
  readonly quantity: number;
  /** The price of the whole line with tax, after all discounts. */
  readonly total: number;
}

export function digitalLinesOf(sold: SoldInvoice): DigitalLine[] {
  if (isNewer(sold)) {
    return sold.sellInvoice.invoiceVariants
      .filter(({ meta }) => meta.eCards.length > 0)
      .map(({ id, quantity, total }) => ({ lineId: id, quantity: Number(quantity), total: Number(total) }));
  }
  return sold.sale.VariantToInvoices.filter(({ VariantToInvoiceEcards: codes = [] }) => codes.length > 0).map(
    ({ id = 0, quantity, totalInclusive: total }) => ({ lineId: id, quantity, total }),
  );
}
