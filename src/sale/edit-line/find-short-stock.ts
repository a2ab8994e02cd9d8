import { VariantType } from '../../core/app-constants';
import type { CartLine } from '../cart/cart-line';
import { countLeftFor } from '../cart/checks/cart-stock';
import type { CartRules, SaleCart } from '../cart/sale-cart';
import { checkStock } from '../cart/checks/sale-checks';

/** How many units, packs or sets there are for a line, when it has more than that. */
export function findShortStock(
  line: CartLine,
  { lines }: Pick<SaleCart, 'lines'>,
  rules: CartRules,
): number | undefined {
  const others = lines.filter(({ cartToken }) => cartToken !== line.cartToken);
  if (!checkStock(line, others, rules)) return undefined;
  const left = Math.max(0, countLeftFor(line, others, rules.register));
  return line.variant.type === VariantType.Child ? left : Math.floor(left);
}
