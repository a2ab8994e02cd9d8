import type { ProductType } from '../../../core/app-enums';
import type { ProductVariant } from '../../../products/variant-types';
import type { ExtraEntry } from '../cart-line';

/** The result of a dialog in which the cashier chose a variant with its quantity and extras. */
export interface ChosenItem {
  /**
   * The chosen variant. If it has serial numbers, its stock row at the register's location lists only the chosen serial
   * numbers.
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
  /** The type of the variant's product. */
  readonly type: ProductType | undefined;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /**
   * The unit prices at retail and at wholesale. The cart line gets the price that matches the cart's price mode when
   * the item is added.
   */
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  /**
   * The unit price that the older API family records as the initial price. If it's missing, the price of the line is
   * used.
   */
  readonly actualCost?: number;
}
