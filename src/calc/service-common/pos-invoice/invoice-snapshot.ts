import type { RecordedRow } from './invoice-row';
import type { RecordedInvoice } from './pos-invoice';
import { posInvoiceCalculationService as money } from './pos-invoice-calculation-service';

export interface SnapshotRow extends RecordedRow {
  /** The price of the whole line, including extras, before tax, promotions and discounts. */
  readonly subtotalExclusive: number;
  /** The selling price of one unit after the discount. Despite the name, this isn't the merchant's cost. */
  readonly costDiscountedTaxExclusive: number;
}

export type PosInvoiceSnapshot = Omit<RecordedInvoice, 'VariantToInvoices' | 'version'> & {
  readonly VariantToInvoices: readonly SnapshotRow[];
  readonly totalDiscountExclusive: number;
  readonly subtotalExclusive: number;
  readonly version: 2;
};

/** Prepares an invoice for its receipt, which shows the prices before discounts and, separately, the total discount. */
export function generateInvoiceSnapshot(invoice: RecordedInvoice): PosInvoiceSnapshot {
  const rows = invoice.VariantToInvoices.map((row, sno): SnapshotRow => {
    const { originalPriceEx = 0, quantity, discount = 0 } = row;
    const extras = money.getExtrasTotalPrice(row.VariantToInvoiceExtras) ?? 0;
    const subtotalExclusive = originalPriceEx * quantity + extras;
    const totalExclusive = subtotalExclusive - discount;
    return {
      ...row,
      costExclusive: originalPriceEx,
      costInclusive: row.totalInclusive / quantity,
      subtotalExclusive,
      totalExclusive,
      costDiscountedTaxExclusive: originalPriceEx - discount / quantity,
      totalInclusive: totalExclusive + row.taxAmount,
      sno,
    };
  });
  return {
    ...invoice,
    VariantToInvoices: rows,
    totalDiscountExclusive: rows.reduce((sum, { discount = 0 }) => sum + discount, 0),
    subtotalExclusive: rows.reduce((sum, { subtotalExclusive }) => sum + subtotalExclusive, 0),
    version: 2,
  };
}
