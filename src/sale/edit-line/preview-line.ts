import type { CartLine } from '../cart/cart-line';
import { changeCart } from '../cart/change-cart';
import { type CartRules, noGeneralDiscount, type SaleCart } from '../cart/sale-cart';
import { calculateTotals } from '../cart/totals/calculate-totals';

export interface LinePreview {
  readonly line: CartLine;
  /** The amount that the customer pays for the line, before the discount on the whole cart. */
  readonly total: number;
}

/**
 * Calculates how the line will look in the cart after the edit. This includes the promotion, which can depend on the
 * new quantity. Doesn't check whether the merchant allows the new price. That check follows when the cashier confirms
 * the edit.
 */
export function previewLine(cart: SaleCart, edited: CartLine, rules: CartRules): LinePreview {
  const undiscounted = { ...cart, generalDiscount: noGeneralDiscount, idleDiscount: undefined };
  const allowed = { ...rules, posSettings: [] };
  const after = changeCart(undiscounted, { type: 'edit', line: edited }, allowed).cart;
  const line = after.lines.find(({ cartToken }) => cartToken === edited.cartToken) ?? edited;
  return { line, total: calculateTotals({ ...after, lines: [line] }, rules).totals.total };
}
