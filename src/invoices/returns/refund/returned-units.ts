import { PrecisionMath } from '../../../core/money/precision-math';

/** The units that a customer returns from one line of a sale. */
export interface ReturnedUnits {
  readonly lineId: number;
  /** The number of returned units that were sold at the normal price. */
  readonly quantity: number;
  /** The number of returned units that a promotion made cheaper. */
  readonly promotionQuantity: number;
  /** The serial numbers or batches of the returned units. Empty if the product has none. */
  readonly tracks: readonly ReturnedTrack[];
}

export interface ReturnedTrack {
  readonly trackNo: string;
  readonly quantity: number;
}

export function countUnits(units: readonly Pick<ReturnedUnits, 'quantity' | 'promotionQuantity'>[]): number {
  return units
    .flatMap(({ quantity, promotionQuantity }) => [quantity, promotionQuantity])
    .reduce((sum, count) => PrecisionMath.add(sum, count), 0);
}

/**
 * Splits the serial numbers or batches into two lists: one for the first `count` pieces of the product, and one for the
 * rest. A batch can be divided between the two lists. For example, if the only batch has 5 pieces and `count` is 2, the
 * first list contains the batch with 2 pieces, and the second list contains the same batch with 3 pieces.
 */
export function splitTracks(
  tracks: readonly ReturnedTrack[],
  count: number,
): readonly [ReturnedTrack[], ReturnedTrack[]] {
  const first: ReturnedTrack[] = [];
  const others: ReturnedTrack[] = [];
  let missing = count;
  for (const { trackNo, quantity } of tracks) {
    const taken = Math.min(missing, quantity);
    missing = PrecisionMath.subtract(missing, taken);
    if (taken > 0) first.push({ trackNo, quantity: taken });
    if (quantity > taken) others.push({ trackNo, quantity: PrecisionMath.subtract(quantity, taken) });
  }
  return [first, others];
}
