import type { ProductType } from '../../../core/app-enums';
import type { ProductVariant } from '../../../products/variant-types';
import type { ExtraEntry } from '../cart-line';

/** The result of a dialog in which the cashier chose a variant with its quantity and extras. */
export interface ChosenItem {
  /**
   * The chosen variant. If the cashier has already chosen serial numbers, the variant's stock row for the register's
   * location lists only the chosen ones.
   */
  readonly variant: ProductVariant;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /** The name of the pack, if the variant is a pack. */
  readonly name?: string;
  /** The name of the unit in the pack, if the variant is a pack. */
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
   * The unit prices for retail and for wholesale customers. The cart line gets one of them, depending on the price mode
   * of the cart.
   */
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  /**
   * Despite the field's name, this is a price and not the cost of the product. The app sends this price as `initPrice`
   * when it uses the older API. By default, it is the price at which the item is added to the cart.
   */
  readonly actualCost?: number;
}
