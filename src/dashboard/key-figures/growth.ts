import { PrecisionMath } from '../../core/money/precision-math';

/** Percent by which a figure is away from the one before, without a sign. */
export function growthOf(current: number, before: number): number {
  if (current === before) return 0;
  if (before === 0) return 100;
  return Math.abs(100 * (1 - current / before));
}

/** Whole percent of the target that are reached, which may be more than 100. */
export function progressOf(sales: number, target: number): number {
  return target === 0 ? 0 : Math.floor(PrecisionMath.multiply(PrecisionMath.divide(sales, target), 100));
}
