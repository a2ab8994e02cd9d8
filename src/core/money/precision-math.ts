import { CalculationService } from '../../calc/pos-core/calculation/calculation-service';

/** A number, a numeric text as typed or stored, or nothing. */
export type Amount = number | string | null | undefined;

/** The tax of an invoice line as the back end stores it. Rates are percent. */
export interface StoredTax {
  readonly rate?: number;
  readonly coumpoundTaxLineId?: number | null;
  readonly CoumpoundTax?: { readonly rate: number } | null;
  readonly TaxLines?: readonly { readonly rate: number }[];
}

const at8 = new CalculationService(8);
const at2 = new CalculationService(2);

/** Decimal arithmetic at 8 decimals for every amount outside the calculation library. */
export const PrecisionMath = {
  add: (a: Amount, b: Amount): number => at8.add(toNumber(a), toNumber(b)),

  subtract: (a: Amount, b: Amount): number => at8.subtract(toNumber(a), toNumber(b)),

  /** The second factor counts exactly as passed; without one the result is not a number. */
  multiply: (a: Amount, b: Amount): number => at8.multiply(toNumber(a), factor(b)),

  divide: (a: Amount, b: Amount): number => at8.divide(toNumber(a), toNumber(b)),

  /** The amount with its tax, in halalas: it is rounded before and after each tax is added. */
  calculateInclusiveValue(amount: Amount, tax: StoredTax): number {
    if (!tax.coumpoundTaxLineId || !tax.CoumpoundTax) {
      return at2.multiply(toNumber(amount), at8.add(1, at8.divide(tax.rate, 100)));
    }
    const simpleRate = (tax.TaxLines ?? []).reduce((sum, line) => at8.add(sum, line.rate), 0);
    const withSimpleTaxes = at2.multiply(toNumber(amount), at8.add(at8.divide(simpleRate, 100), 1));
    return at2.multiply(withSimpleTaxes, at8.add(at8.divide(tax.CoumpoundTax.rate, 100), 1));
  },

  getTaxAmountPerRate: (amount: Amount, rate: Amount): number =>
    at8.multiply(toNumber(amount), at8.divide(toNumber(rate), 100)),

  /** A compound tax is charged on the amount plus its simple taxes, which total `baseRate` percent. */
  getCompoundTaxAmountPerRate(amount: Amount, baseRate: Amount, compoundRate: Amount): number {
    const base = at8.add(1, at8.divide(toNumber(baseRate), 100));
    return at8.multiply(toNumber(amount), at8.multiply(base, at8.divide(toNumber(compoundRate), 100)));
  },

  roundTo2Decimals: (x: number): number => at8.roundTo2Decimals(x),
};

export function sumOf(amounts: readonly Amount[]): number {
  return amounts.reduce<number>((sum, amount) => PrecisionMath.add(sum, amount), 0);
}

/** Texts count by their digits, "-" and "."; in parentheses they are negative, as accountants write them. */
function toNumber(value: unknown): number {
  if (typeof value === 'number') return value;
  if (typeof value !== 'string') return 0;
  const negative = /^\s*\(.*\)\s*$/.test(value) ? '-' : '';
  return Number(negative + value.replace(/[^\d.-]/g, '')) || 0;
}

function factor(value: Amount): number {
  return value === null || value === undefined ? NaN : Number(value);
}
