import { CalculationService } from '../../calc/pos-core/calculation/calculation-service';

/** An amount as a number or as a formatted string, such as "1,234.50". */
export type Amount = number | string | null | undefined;

/** The tax of an invoice line, as the back end stores it. Rates are in percent. */
export interface StoredTax {
  readonly rate?: number;
  readonly coumpoundTaxLineId?: number | null;
  readonly CoumpoundTax?: { readonly rate: number } | null;
  readonly TaxLines?: readonly { readonly rate: number }[];
}

const at8 = new CalculationService(8);
const at2 = new CalculationService(2);

/** Calculates with amounts to 8 decimal places. An amount can also be a formatted string, such as "1,234.50". */
export const PrecisionMath = {
  add: (a: Amount, b: Amount): number => at8.add(toNumber(a), toNumber(b)),

  subtract: (a: Amount, b: Amount): number => at8.subtract(toNumber(a), toNumber(b)),

  /**
   * Multiplies two amounts. `a` may be a string with commas, such as "1,000". `b` must not contain commas, or the
   * result is `NaN`.
   */
  multiply: (a: Amount, b: Amount): number => at8.multiply(toNumber(a), factor(b)),

  divide: (a: Amount, b: Amount): number => at8.divide(toNumber(a), toNumber(b)),

  /**
   * Returns the amount including tax. First adds the simple taxes, and then the compound tax, which is charged on the
   * sum. Rounds the amount to halalas (0.01 SAR) at the start and after each of these steps.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  calculateInclusiveValue(amount: Amount, tax: StoredTax): number {
    if (!tax.coumpoundTaxLineId || !tax.CoumpoundTax) {
      return at2.multiply(toNumber(amount), at8.add(1, at8.divide(tax.rate, 100)));
    }
    const simpleRate = (tax.TaxLines ?? []).reduce((sum, line) => at8.add(sum, line.rate), 0);
    const withSimpleTaxes = at2.multiply(toNumber(amount), at8.add(at8.divide(simpleRate, 100), 1));
    return at2.multiply(withSimpleTaxes, at8.add(at8.divide(tax.CoumpoundTax.rate, 100), 1));
  },

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  getTaxAmountPerRate: (amount: Amount, rate: Amount): number =>
    at8.multiply(toNumber(amount), at8.divide(toNumber(rate), 100)),

  /**
   * Returns the amount of a compound tax. This tax is charged on the amount plus all simple taxes. `baseRate` is the
   * sum of the simple taxes' rates, in percent.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  getCompoundTaxAmountPerRate(amount: Amount, baseRate: Amount, compoundRate: Amount): number {
    const base = at8.add(1, at8.divide(toNumber(baseRate), 100));
    return at8.multiply(toNumber(amount), at8.multiply(base, at8.divide(toNumber(compoundRate), 100)));
  },

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  roundTo2Decimals: (x: number): number => at8.roundTo2Decimals(x),
};

export function sumOf(amounts: readonly Amount[]): number {
  return amounts.reduce<number>((sum, amount) => PrecisionMath.add(sum, amount), 0);
}

/**
 * Converts a formatted amount to a number: "1,234.50 SAR" becomes 1234.5. As in accounting, an amount in parentheses is
 * negative: "(2.50)" becomes -2.5.
 */
function toNumber(value: unknown): number {
  if (typeof value === 'number') return value;
  if (typeof value !== 'string') return 0;
  const negative = /^\s*\(.*\)\s*$/.test(value) ? '-' : '';
  return Number(negative + value.replace(/[^\d.-]/g, '')) || 0;
}

function factor(value: Amount): number {
  return value === null || value === undefined ? NaN : Number(value);
}
