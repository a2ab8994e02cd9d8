/** An extra on a product in a sale request. */
export class SellProductExtra {
  price?: number;
  quantity?: number;
  /** The extra's record from the catalogue. */
  extra?: unknown;
  id?: number;
}

/** Whether a discount applies to the whole invoice or to one product. */
export type DiscountLevelType = 'Invoice' | 'Product';
