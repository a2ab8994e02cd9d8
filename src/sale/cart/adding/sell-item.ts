import type { ProductType } from '../../../core/app-enums';
import type { ProductVariant } from '../../../products/variant-types';
import type { ExtraEntry } from '../cart-line';

/** The result of a dialog in which the cashier chose a variant with its quantity and extras. */
export interface ChosenItem {
  /**
   * The chosen variant. Its stock data lists the chosen serial numbers, or all serial numbers if none is chosen yet.
   */
  readonly variant: ProductVariant;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /** If the variant is a pack, the name of the pack, such as "Box". */
  readonly name?: string;
  /** If the variant is a pack, the name of the product inside the pack, such as "Cola". */
  readonly pname?: string;
}

/** A variant with all values that the cart needs to create a line for it. */
export interface SellItem {
  readonly variant: ProductVariant;
  readonly sku: string;
  readonly name: string;
  readonly type: ProductType | undefined;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /**
   * The unit prices for retail and for wholesale customers. The cart's `priceMode` says which of these two prices
   * applies.
   */
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  /** The price before the cashier changed it, not the cost. If missing, this is the retail or wholesale price. */
  readonly actualCost?: number;
}
