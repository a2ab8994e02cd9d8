export class SellProductExtra {
  price?: number;
  quantity?: number;
  /** The extra's record from the catalogue. */
  extra?: unknown;
  id?: number;
}

export type DiscountLevelType = 'Invoice' | 'Product';
