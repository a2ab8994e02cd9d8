import type { CartLine } from '../cart/cart-line';
import { calculateTotals } from '../cart/totals/calculate-totals';
import { changeCart } from '../cart/change-cart';
import { toLibraryCart } from '../cart/totals/library-cart';
import type { CartRules, SaleCart } from '../cart/sale-cart';

export interface LinePreview {
  readonly line: CartLine;
  /** What the customer would pay for it. */
  readonly total: number;
}

/** An edited line as the cart would take it over: other quantities may bring or end a promotion. */
export function previewLine(cart: SaleCart, edited: CartLine, rules: CartRules): LinePreview {
  const after = changeCart(cart, { type: 'edit', line: edited }, rules).cart;
  const position = after.lines.findIndex(({ cartToken }) => cartToken === edited.cartToken);
  const line = after.lines[position] ?? edited;
  const total = rules.isPosReborn
    ? toLibraryCart(after, rules).lineItems[position]?.total
    : calculateTotals({ ...after, lines: [line] }, rules).totals.total;
  return { line, total: total ?? 0 };
}
