import type { ProductType } from '../../../core/app-enums';
import type { ProductVariant } from '../../../products/variant-types';
import type { ExtraEntry } from '../cart-line';

/** The result of a dialog in which the cashier chose a variant with its quantity and extras. */
export interface ChosenItem {
  /**
   * The chosen variant. Its stock data lists only the serial numbers that the cashier has chosen, or all serial numbers
   * in stock if the cashier hasn't chosen any yet.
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
  /**
   * The price of the item before any change by the cashier. Despite the field's name, this isn't a cost. If the field
   * is missing, the cart uses the retail or wholesale price.
   */
  readonly actualCost?: number;
}
