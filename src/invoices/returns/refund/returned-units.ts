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
  return units.reduce((sum, { quantity, promotionQuantity }) => sum + quantity + promotionQuantity, 0);
}
