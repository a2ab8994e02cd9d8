import type { TotalsRow } from './totals-component';

/** The amounts that lead from the prices to the total. Subtotal, discount and promotions don't include tax. */
export interface Totals {
  readonly subtotal: number;
  readonly discount: number;
  readonly promotions: number;
  readonly tax: number;
  readonly total: number;
}

/** Returns the rows for an `app-totals`. `promotionRows` lists the promotions one by one below their sum. */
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
