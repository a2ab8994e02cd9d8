import type { TotalsRow } from './totals-component';

/** The amounts that add up to the total of a sale: subtotal − discount − promotions + tax = total. */
export interface Totals {
  readonly subtotal: number;
  readonly discount: number;
  readonly promotions: number;
  readonly tax: number;
  readonly total: number;
}

/**
 * Returns the rows that `app-totals` shows for a sale. The row "Promotions" shows the sum of all promotions. To list
 * each promotion below this row, pass `promotionRows`.
 */
export function totalsRows(
  { subtotal, discount, promotions, tax, total }: Totals,
  text: (key: string) => string,
  promotionRows: readonly TotalsRow[] = [],
): readonly TotalsRow[] {
  return [
    { label: text('Subtotal'), note: text('Tax Exclusive'), amount: subtotal },
    { label: text('Discount'), amount: discount },
    { label: text('Promotions'), amount: promotions },
    ...promotionRows,
    { label: text('Tax'), amount: tax },
    { label: text('Total'), note: text('Tax Inclusive'), amount: total },
  ];
}
