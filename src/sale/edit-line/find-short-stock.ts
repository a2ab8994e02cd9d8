import { VariantType } from '../../core/app-constants';
import type { CartLine } from '../cart/cart-line';
import { countAvailableFor } from '../cart/checks/cart-stock';
import { checkStock } from '../cart/checks/sale-checks';
import type { CartRules, SaleCart } from '../cart/sale-cart';

/** Returns the available quantity, in packs if the line has packs. Returns `undefined` if the stock is enough. */
export function findShortStock(
  line: CartLine,
  { lines }: Pick<SaleCart, 'lines'>,
  rules: CartRules,
): number | undefined {
  const others = lines.filter(({ cartToken }) => cartToken !== line.cartToken);
  if (!checkStock(line, others, rules)) return undefined;
  const left = Math.max(0, countAvailableFor(line, others, rules.register));
  return line.variant.type === VariantType.Child ? left : Math.floor(left);
}
