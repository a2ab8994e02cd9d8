import { PrecisionMath } from '../../core/money/precision-math';

/**
 * Returns the percentage by which a figure has changed since the previous period. The percentage is never negative,
 * because the dashboard shows an arrow that says whether the figure has risen or fallen.
 */
export function growthOf(current: number, before: number): number {
  if (current === before) return 0;
  if (before === 0) return 100;
  return Math.abs(100 * (1 - current / before));
}

/** Returns the sales as a percentage of the sales target, rounded down. The percentage can be more than 100. */
export function progressOf(sales: number, target: number): number {
  return target === 0 ? 0 : Math.floor(PrecisionMath.multiply(PrecisionMath.divide(sales, target), 100));
}
