import { PrecisionMath } from '../../core/money/precision-math';
import type { VariantTrack } from '../../products/variant-types';

/**
 * Returns the batches from which the given number of units is taken, the oldest batch first. The `quantity` of each
 * returned batch is the number of units that are taken from it.
 */
export function getProductBatches(batches: readonly VariantTrack[], units: number): readonly VariantTrack[] {
  const taken: VariantTrack[] = [];
  let left = units;
  for (const batch of batches.filter(({ quantity }) => quantity !== 0).toSorted(byIssueDate)) {
    if (taken.length > 0 && left <= 0) break;
    const quantity = Math.min(left, batch.quantity);
    taken.push({ ...batch, quantity });
    left = PrecisionMath.subtract(left, quantity);
  }
  return taken;
}

/** Compares two batches, so that the one with the earlier issue date comes first. Batches without a date come last. */
function byIssueDate(first: VariantTrack, second: VariantTrack): number {
  const [a, b] = [first, second].map(({ issueDate }) => (issueDate ? Date.parse(issueDate) : Infinity));
  return a === b ? 0 : (a ?? 0) - (b ?? 0);
}
