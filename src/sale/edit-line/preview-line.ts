import type { CartLine } from '../cart/cart-line';
import { calculateTotals } from '../cart/totals/calculate-totals';
import { changeCart } from '../cart/change-cart';
import { type CartRules, noGeneralDiscount, type SaleCart } from '../cart/sale-cart';

export interface LinePreview {
  readonly line: CartLine;
  /** What the customer would pay for it, before the discount on the whole cart. */
  readonly total: number;
}

/**
 * An edited line as the cart would take it over: other quantities may bring or end a promotion. Whether the
 * merchant allows its price is said when it is confirmed.
 */
export function previewLine(cart: SaleCart, edited: CartLine, rules: CartRules): LinePreview {
  const undiscounted = { ...cart, generalDiscount: noGeneralDiscount, idleDiscount: undefined };
  const allowed = { ...rules, posSettings: [] };
  const after = changeCart(undiscounted, { type: 'edit', line: edited }, allowed).cart;
  const line = after.lines.find(({ cartToken }) => cartToken === edited.cartToken) ?? edited;
  return { line, total: calculateTotals({ ...after, lines: [line] }, rules).totals.total };
}
