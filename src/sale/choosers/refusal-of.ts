/*
 * Tries out one chosen item against the cart's lines and returns the first refusal, or `undefined`
 * if the item fits. The lines from a successful attempt are dropped, so the caller still has to
 * add the item.
 */
import type { CatalogProduct } from '../../offline/catalogue/variant-types';
import { addItem } from '../cart/add-item';
import type { Refusal } from '../cart/refusal';
import type { CartRules, SaleCart } from '../cart/sale-cart';
import { checkItem } from '../cart/sale-checks';
import type { ChosenItem } from '../cart/sell-item';
import { mapProductToCartItem } from '../cart/to-sell-item';

/** Why the cart would refuse a choice, while the cashier can still change it. */
export function refusalOf(
  product: CatalogProduct,
  chosen: ChosenItem,
  cart: Pick<SaleCart, 'lines' | 'priceMode'>,
  rules: CartRules,
): Refusal | undefined {
  const item = mapProductToCartItem(product, chosen.variant, rules.register, chosen);
  const refusal = checkItem(item, rules, false);
  if (refusal) return refusal;
  const lines = addItem(cart, item, rules);
  // `addItem` returns either lines or a refusal, and only the refusal has a `reason`.
  return 'reason' in lines ? lines : undefined;
}
