import { VariantType } from '../../core/app-constants';
import type { CartLine } from '../cart/cart-line';
import { countAvailableFor } from '../cart/checks/cart-stock';
import { checkStock } from '../cart/checks/sale-checks';
import type { CartRules, SaleCart } from '../cart/sale-cart';

/**
 * Returns the available quantity if the stock isn't enough for the line. Otherwise, returns `undefined`. For a line
 * with packs, the result is a number of packs, not of single units.
 */
export function findShortStock(
  line: CartLine,
  { lines }: Pick<SaleCart, 'lines'>,
  rules: CartRules,
): number | undefined {
  const others = lines.filter(({ cartToken }) => cartToken !== line.cartToken);
  if (!checkStock(line, others, rules)) return undefined;
  const left = Math.max(0, countAvailableFor(line, others, rules.register));
  // A single product without extras can have a fraction in stock, such as 1.5 kg of apples. Packs, composite products
  // and products with extras need several units or parts each, so round down: 10 bottles fill only one pack of 6.
  const isSingle = line.variant.type === VariantType.Child && line.extras.length === 0;
  return isSingle ? left : Math.floor(left);
}
