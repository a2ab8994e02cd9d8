import type { CartLine } from '../cart/cart-line';
import { changeCart } from '../cart/change-cart';
import { type CartRules, noGeneralDiscount, type SaleCart } from '../cart/sale-cart';
import { calculateTotals } from '../cart/totals/calculate-totals';

export interface LinePreview {
  readonly line: CartLine;
  /** The amount that the customer pays for the line, before the discount on the whole cart. */
  readonly total: number;
}

/** Calculates how the line will look in the cart after the edit, including its promotion. */
export function previewLine(cart: SaleCart, edited: CartLine, rules: CartRules): LinePreview {
  const undiscounted = { ...cart, generalDiscount: noGeneralDiscount, idleDiscount: undefined };
  // Ignore the merchant's price limits for now. The cart checks them when the cashier confirms the edit.
  const allowed = { ...rules, posSettings: [] };
  const after = changeCart(undiscounted, { type: 'edit', line: edited }, allowed).cart;
  const line = after.lines.find(({ cartToken }) => cartToken === edited.cartToken) ?? edited;
  return { line, total: calculateTotals({ ...after, lines: [line] }, rules).totals.total };
}
