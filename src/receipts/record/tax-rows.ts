import { roundAsPrinted } from '../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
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
 * Returns the rows for the taxes on a receipt. If a tax consists of several parts, each part has its own row.
 * `totalTax` is the total that the receipt shows above these rows.
 */
export function taxRows(taxes: readonly ChargedTax[], totalTax: number): ReceiptSummary['taxes'] {
  return roundTaxes(taxes.toSorted((a, b) => (a.name < b.name ? -1 : 1)).flatMap(splitTax), totalTax);
}

/**
 * Rounds the taxes to halalas (0.01 SAR) in such a way that they add up to `totalTax`. Taxes with the same name and
 * rate become one row. If rounding causes a difference, the highest tax is adjusted.
 */
export function roundTaxes(taxes: ReceiptSummary['taxes'], totalTax: number): ReceiptSummary['taxes'] {
  const rows = mergeEqualTaxes(taxes).map((row) => ({ ...row, amount: roundAsPrinted(row.amount) }));
  const lost = PrecisionMath.subtract(totalTax, sumOf(rows.map(({ amount }) => amount)));
  // Rounding changes each row and the total by up to 0.005 SAR. A larger difference must have another cause, so it isn't
  // corrected.
  if (Math.abs(lost) > 0.005 * (rows.length + 1)) return rows;
  const highest = rows.toSorted((a, b) => Math.abs(b.amount) - Math.abs(a.amount))[0];
  return rows.map((row) => (row === highest ? { ...row, amount: PrecisionMath.add(row.amount, lost) } : row));
}

/**
 * Combines taxes with the same name and rate into one row of the receipt. For example, water has only VAT, and energy
 * drinks have VAT and an excise tax. The receipt then shows the VAT of both products in one row.
 */
function mergeEqualTaxes(rows: ReceiptSummary['taxes']): ReceiptSummary['taxes'] {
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
  return parts.map(({ name, rate, share }) => ({
    name,
    rate,
    // All parts of a zero-rated tax have the share 0.
    amount: wholeShare === 0 ? 0 : (tax.totalAmount * share) / wholeShare,
  }));
}

function partsOf({ name, rate, TaxLines = [], CoumpoundTax }: Tax): TaxPart[] {
  const simple = TaxLines.map((line) => ({ name: line.name ?? name, rate: line.rate, share: line.rate }));
  if (!CoumpoundTax?.rate) return simple.length > 0 ? simple : [{ name, rate, share: rate }];

  const base = 100 + simple.reduce((sum, { share }) => sum + share, 0);
  const onTop = { name: CoumpoundTax.name ?? name, rate: CoumpoundTax.rate };
  return [...simple, { ...onTop, share: (base * onTop.rate) / 100 }];
}
