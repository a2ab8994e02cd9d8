import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import type { Tax } from '../../core/settings/tax-service';
import type { ReceiptSummary } from './sale-receipt';

export type ChargedTax = Tax & { readonly totalAmount: number };

interface TaxPart {
  readonly name: string;
  readonly rate: number;
  /**
   * This tax as a percentage of the product's price. It is higher than `rate` if this tax is also charged on other
   * taxes.
   */
  readonly share: number;
}

/**
 * Returns the rows for the taxes on a receipt. If a tax consists of several parts, each part has its own row. The
 * rounded amounts in these rows add up exactly to the charged tax.
 */
export function taxRows(taxes: readonly ChargedTax[]): ReceiptSummary['taxes'] {
  return mergeEqualTaxes(taxes.toSorted((a, b) => (a.name < b.name ? -1 : 1)).flatMap(splitTax));
}

/**
 * Combines taxes with the same name and rate into one row of the receipt. For example, water has only VAT, and energy
 * drinks have VAT and an excise tax. The receipt then shows the VAT of both products in one row.
 */
export function mergeEqualTaxes(rows: ReceiptSummary['taxes']): ReceiptSummary['taxes'] {
  const summed = new Map<string, ReceiptSummary['taxes'][number]>();
  for (const row of rows) {
    const key = `${row.name} ${row.rate}`;
    summed.set(key, { ...row, amount: PrecisionMath.add(summed.get(key)?.amount, row.amount) });
  }
  return [...summed.values()];
}

function splitTax(tax: ChargedTax): ReceiptSummary['taxes'] {
  const parts = partsOf(tax);
  const wholeShare = parts.reduce((sum, { share }) => sum + share, 0);
  let open = roundAmount(tax.totalAmount);
  return parts.map(({ name, rate, share }, position) => {
    const isLast = position === parts.length - 1;
    const amount = isLast ? open : roundAmount((tax.totalAmount * share) / wholeShare);
    open = PrecisionMath.subtract(open, amount);
    return { name, rate, amount };
  });
}

function partsOf({ name, rate, TaxLines = [], CoumpoundTax }: Tax): TaxPart[] {
  const simple = TaxLines.map((line) => ({ name: line.name ?? name, rate: line.rate, share: line.rate }));
  if (!CoumpoundTax?.rate) return simple.length > 0 ? simple : [{ name, rate, share: rate }];

  const base = 100 + simple.reduce((sum, { share }) => sum + share, 0);
  const onTop = { name: CoumpoundTax.name ?? name, rate: CoumpoundTax.rate };
  return [...simple, { ...onTop, share: (base * onTop.rate) / 100 }];
}
