import { VariantType } from '../../core/app-constants';
import type { CartLine } from '../cart/cart-line';
import { countAvailableFor } from '../cart/checks/cart-stock';
import type { Refusal } from '../cart/checks/refusal';
import { checkStock } from '../cart/checks/sale-checks';
import type { CartRules, SaleCart } from '../cart/sale-cart';

export interface ShortStock {
  /** How many units of the line can be sold. For a line with packs, this is a number of packs, not of single units. */
  readonly available: number;
  /** Says which product is short: the sold product itself, a part of it, or an extra. */
  readonly refusal: Refusal;
}

/** Returns `undefined` if the stock is enough for the line. */
export function findShortStock(
  line: CartLine,
  { lines }: Pick<SaleCart, 'lines'>,
  rules: CartRules,
): ShortStock | undefined {
  const others = lines.filter(({ cartToken }) => cartToken !== line.cartToken);
  const refusal = checkStock(line, others, rules);
  if (!refusal) return undefined;
  const left = Math.max(0, countAvailableFor(line, others, rules.register));
  // A single product without extras can have a fraction in stock, such as 1.5 kg of apples. Packs, composite products
  // and products with extras need several units or parts each, so round down: 10 bottles fill only one pack of 6.
  const isSingle = line.variant.type === VariantType.Child && line.extras.length === 0;
  return { available: isSingle ? left : Math.floor(left), refusal };
}
