import { PrecisionMath } from '../../../core/money/precision-math';

/** What comes back of one sold line. */
export interface ReturnedUnits {
  /** the sold line's id */
  readonly lineId: number;
  /** at the ordinary price */
  readonly quantity: number;
  /** those that a promotion group had made cheaper */
  readonly promotionQuantity: number;
  /** The serials or batches among them, if there are any. */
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

/** The first so many of them, and the others. */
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
