import type { CatalogProduct } from '../../products/variant-types';
import { addItem } from '../cart/adding/add-item';
import type { ChosenItem } from '../cart/adding/sell-item';
import { mapProductToCartItem } from '../cart/adding/to-sell-item';
import type { Refusal } from '../cart/checks/refusal';
import { checkItem } from '../cart/checks/sale-checks';
import type { CartRules, SaleCart } from '../cart/sale-cart';

/**
 * Returns the reason why the cart would refuse one of the chosen items, for example because it is out of stock. The
 * dialog in which the cashier chooses the items calls this function before it closes, so that the cashier can still
 * change the choice.
 */
export function findRefusal(
  product: CatalogProduct,
  chosen: readonly ChosenItem[],
  cart: Pick<SaleCart, 'lines' | 'priceMode'>,
  rules: CartRules,
): Refusal | undefined {
  let { lines } = cart;
  for (const one of chosen) {
    const item = mapProductToCartItem(product, one.variant, rules.register, one);
    const added = checkItem(item, rules, false) ?? addItem({ ...cart, lines }, item, rules);
    if ('reason' in added) return added;
    lines = added;
  }
  return undefined;
}
