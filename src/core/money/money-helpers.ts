import { CalculationService } from '../../calc/pos-core/calculation/calculation-service';

/** Formats a number with at least two digits: 7 becomes "07". */
export { addNumberPadding as padTwoDigits } from '../../calc/pos-core/numbering/add-number-padding';

const decimals = new CalculationService();
const sums = new CalculationService(8);
const formatters = new Map<number, Intl.NumberFormat>();

export function roundAmount(value: number, digits = 2): number {
  return decimals.roundToFixedDigits(value, digits);
}

/**
 * Rounds an amount to halalas (0.01 SAR) exactly as `formatAmount` does, so that the result equals the printed amount.
 * Don't use `roundAmount` for this, because it rounds 0.00499999 up to 0.01.
 */
export function roundAsPrinted(value: number): number {
  return Math.round(sums.multiply(value, 100)) / 100;
}

/** Formats an amount with commas and a fixed number of decimals: 1234.5 becomes "1,234.50". */
export function formatAmount(value: number, digits = 2): string {
  let formatter = formatters.get(digits);
  if (!formatter) {
    formatter = new Intl.NumberFormat('en-US', {
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
      // Shows an amount that rounds to zero as "0.00", not as "-0.00".
      signDisplay: 'negative',
    });
    formatters.set(digits, formatter);
  }
  return formatter.format(value);
}
