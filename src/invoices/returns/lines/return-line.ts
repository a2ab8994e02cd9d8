import type { TrackType } from '../../../core/app-constants';

/** A line of a sale, with the quantity that can still be returned. */
export interface ReturnLine {
  readonly id: number;
  /** The number of the line in the sale. Promotion groups refer to it. */
  readonly sno: number;
  readonly sku: string;
  readonly name: string;
  /** The number of units that were sold outside of promotion groups. */
  readonly soldQuantity: number;
  /** The part of `soldQuantity` that can still be returned. */
  readonly maxToReturn: number;
  readonly returned: boolean;
  /** Whether all units belong to promotion groups, so that they can only be returned together with their group. */
  readonly hide: boolean;
  /** The extras of one unit. */
  readonly extras: readonly ReturnExtra[];
  /** The number of units in one pack. Missing for products that aren't sold in packs. */
  readonly packRate?: number;
  /**
   * The number of single pieces in one unit, which is more than 1 for packs. Each piece has its own serial number or
   * belongs to a batch.
   */
  readonly tracksPerUnit: number;
  readonly weightUnit: string;
  readonly trackType?: TrackType;
  readonly tracks: readonly ReturnTrack[];
  /** Whether these are digital gift cards. They can't be returned, because the customer knows their codes. */
  readonly isDigital: boolean;
}

export interface ReturnExtra {
  readonly name: string;
  readonly quantity: number;
  /** The price of one extra, with tax. */
  readonly price: number;
}

export interface ReturnTrack {
  readonly trackNo: string;
  readonly maxToReturn: number;
  readonly returned: boolean;
}

/** Products that were combined by a promotion. They can only be returned together. */
export interface ReturnPromotionGroup {
  readonly id: number | string;
  readonly returned: boolean;
  /**
   * Whether the group contains digital gift cards. Such a group can't be returned, because the customer knows the
   * codes.
   */
  readonly isDigital: boolean;
  readonly xVariants: readonly GroupUnits[];
  readonly yVariants: readonly GroupUnits[];
}

export interface GroupUnits {
  readonly line: ReturnLine;
  readonly quantity: number;
}
