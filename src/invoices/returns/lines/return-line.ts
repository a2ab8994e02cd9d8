import type { TrackType } from '../../../core/app-constants';

/** A line of a sale, with the quantity that can still be returned. */
export interface ReturnLine {
  readonly id: number;
  /**
   * The number of the line in the sale. A promotion such as "buy two, get one free" refers to its products by this
   * number.
   */
  readonly sno: number;
  readonly sku: string;
  readonly name: string;
  /** The number of units that were sold individually, not in a promotion such as "buy two, get one free". */
  readonly soldQuantity: number;
  /** How many of the `soldQuantity` units can still be returned. */
  readonly maxToReturn: number;
  readonly returned: boolean;
  /**
   * Whether the return page hides this line. This is the case if all its units were sold in promotions such as "buy
   * two, get one free", because the cashier returns such a promotion as a whole, in a row of its own. Even then, the
   * page shows the line if the cashier has to choose serial numbers or batches.
   */
  readonly hide: boolean;
  /** The extras that belong to one unit of the product, such as cheese on a burger. */
  readonly extras: readonly ReturnExtra[];
  /** The number of pieces in one pack. `undefined` if the product isn't sold in packs. */
  readonly packRate?: number;
  /**
   * How many items the cashier chooses by serial number or batch for each returned unit: 1 for a single item, or the
   * number of items in a pack.
   */
  readonly tracksPerUnit: number;
  readonly weightUnit: string;
  readonly trackType?: TrackType;
  readonly tracks: readonly ReturnTrack[];
  /**
   * Whether this line contains digital gift cards. They can't be returned, because the customer already knows their
   * codes.
   */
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

/** Products that were sold together in one promotion. They can only be returned together. */
export interface ReturnPromotionGroup {
  readonly id: number | string;
  readonly returned: boolean;
  /**
   * Whether any of the products that were sold together in this promotion is a digital gift card. If so, none of these
   * products can be returned, because the customer already knows the code of the gift card.
   */
  readonly isDigital: boolean;
  readonly xVariants: readonly GroupUnits[];
  readonly yVariants: readonly GroupUnits[];
}

export interface GroupUnits {
  readonly line: ReturnLine;
  readonly quantity: number;
}
