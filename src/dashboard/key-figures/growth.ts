import { PrecisionMath } from '../../core/money/precision-math';

/**
 * Returns by how many percent a figure has changed since the previous period. The result is never negative, because an
 * arrow next to it shows whether the figure has risen or fallen.
 */
export function growthOf(current: number, before: number): number {
  if (current === before) return 0;
  if (before === 0) return 100;
  return Math.abs(100 * (1 - current / before));
}

/** Returns how much of the sales target has been reached, in whole percent. The result can be more than 100. */
export function progressOf(sales: number, target: number): number {
  return target === 0 ? 0 : Math.floor(PrecisionMath.multiply(PrecisionMath.divide(sales, target), 100));
}
