import { CalculationService } from '../../calc/pos-core/calculation/calculation-service';

/** 7 → "07" */
export { addNumberPadding as padTwoDigits } from '../../calc/pos-core/numbering/add-number-padding';

const decimals = new CalculationService();
const sums = new CalculationService(8);
const formatters = new Map<number, Intl.NumberFormat>();

export function roundAmount(value: number, digits = 2): number {
  return decimals.roundToFixedDigits(value, digits);
}

/**
 * Rounds as `formatAmount` writes: only from exactly half a halala on it goes up. `roundAmount` already takes
 * 0.00499999 for a half, so what it gives can differ from what is printed of the same sum.
 */
export function roundAsShown(value: number): number {
  return Math.round(sums.multiply(value, 100)) / 100;
}

/** "1,234.50" */
export function formatAmount(value: number, digits = 2): string {
  let formatter = formatters.get(digits);
  if (!formatter) {
    formatter = new Intl.NumberFormat('en-US', {
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
      // A remainder of less than a halala is "0.00", not "-0.00".
      signDisplay: 'negative',
    });
    formatters.set(digits, formatter);
  }
  return formatter.format(value);
}
