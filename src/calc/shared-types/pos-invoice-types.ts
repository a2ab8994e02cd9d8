/**
 * Plain data shapes for sold extras and the discount level.
 */
export class SellProductExtra {
  price?: number;
  quantity?: number;
  extra?: unknown;
  id?: number;
}

export type DiscountLevelType = 'Invoice' | 'Product';
