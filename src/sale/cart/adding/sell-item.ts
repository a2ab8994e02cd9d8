import type { ProductType } from '../../../core/app-enums';
import type { ProductVariant } from '../../../products/variant-types';
import type { ExtraEntry } from '../cart-line';

/** What a cashier chose in a dialog: a variant, how much of it, and what goes with it. */
export interface ChosenItem {
  /** its stock row at the register’s location holds the chosen serial numbers as tracks */
  readonly variant: ProductVariant;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /** the pack’s name, for a pack */
  readonly name?: string;
  /** the name of the unit in the pack */
  readonly pname?: string;
}

/** A variant ready for the cart. */
export interface SellItem {
  readonly variant: ProductVariant;
  readonly sku: string;
  readonly name: string;
  /** of the product */
  readonly type: ProductType | undefined;
  readonly quantity: number;
  readonly extras: readonly ExtraEntry[];
  /** The line takes one of these two, as the cart sells at that moment. */
  readonly retailPrice: number;
  readonly wholeSalePrice: number;
  /** the price when absent */
  readonly actualCost?: number;
}
