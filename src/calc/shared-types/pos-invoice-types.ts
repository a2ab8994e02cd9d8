/** An add-on as a sale request names it. */
export class SellProductExtra {
  price?: number;
  quantity?: number;
  /** The catalogue's record of the add-on. */
  extra?: unknown;
  id?: number;
}

/** What a discount is taken from: the whole invoice or one product. */
export type DiscountLevelType = 'Invoice' | 'Product';
