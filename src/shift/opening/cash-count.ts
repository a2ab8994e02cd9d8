import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';

/** The Saudi notes and coins with their value in SAR, largest first. `label` is also the translation key. */
export const cashDenominations = [
  { label: '500 SAR', value: 500 },
  { label: '100 SAR', value: 100 },
  { label: '50 SAR', value: 50 },
  { label: '20 SAR', value: 20 },
  { label: '10 SAR', value: 10 },
  { label: '5 SAR', value: 5 },
  { label: '1 SAR', value: 1 },
  { label: 'half SAR', value: 0.5 },
  { label: 'quarters', value: 0.25 },
  { label: 'dimes', value: 0.1 },
  { label: 'nickels', value: 0.05 },
  { label: 'pennies', value: 0.01 },
] as const;

export type CashDenomination = (typeof cashDenominations)[number];

/**
 * How many of each note and coin the cashier has counted. The numbers are strings, as the cashier has typed them. A
 * missing or empty string counts as 0.
 */
export type DenominationForm = Readonly<Partial<Record<CashDenomination['label'], string>>>;

/** Returns the total in SAR. For example, the total of `{ '50 SAR': '2', 'half SAR': '1' }` is 100.5. */
export function calculateValue(counts: DenominationForm): number {
  const sum = cashDenominations.reduce((total, { label, value }) => {
    const count = counts[label];
    return count
      ? PrecisionMath.add(total, PrecisionMath.multiply(value, Number.parseInt(count, 10)))
      : total;
  }, 0);
  return roundAmount(sum);
}
