import type { TrackType } from '../../../core/app-constants';

/** A sold line, and what of it can still come back. */
export interface ReturnLine {
  readonly id: number;
  /** Promotion groups name the line by it. */
  readonly sno: number;
  readonly sku: string;
  readonly name: string;
  /** sold outside of promotion groups */
  readonly soldQuantity: number;
  /** of that, what hasn't come back yet */
  readonly maxToReturn: number;
  readonly returned: boolean;
  /** It comes back with its promotion groups only. */
  readonly hide: boolean;
  /** of one unit */
  readonly extras: readonly ReturnExtra[];
  /** units in a pack, of goods that are packed */
  readonly packRate?: number;
  /** Serials and batches are those of so many single pieces in each unit. */
  readonly tracksPerUnit: number;
  readonly weightUnit: string;
  readonly trackType?: TrackType;
  readonly tracks: readonly ReturnTrack[];
  /** Its codes are known: it can't come back. */
  readonly isDigital: boolean;
}

export interface ReturnExtra {
  readonly name: string;
  readonly quantity: number;
  /** of one, with tax */
  readonly price: number;
}

export interface ReturnTrack {
  readonly trackNo: string;
  readonly maxToReturn: number;
  readonly returned: boolean;
}

/** Goods that a promotion had joined: they come back together. */
export interface ReturnPromotionGroup {
  readonly id: number | string;
  readonly returned: boolean;
  /** The codes of some of it are known: it can't come back. */
  readonly isDigital: boolean;
  readonly xVariants: readonly GroupUnits[];
  readonly yVariants: readonly GroupUnits[];
}

export interface GroupUnits {
  readonly line: ReturnLine;
  readonly quantity: number;
}
