import type { TotalsRow } from './totals-component';

/** What leads from the prices to the total, all but the last without tax. */
export interface Totals {
  readonly subtotal: number;
  readonly discount: number;
  readonly promotions: number;
  readonly tax: number;
  readonly total: number;
}

/** The rows of an `app-totals`, the promotions one by one if they are given. */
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
