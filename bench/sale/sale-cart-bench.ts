import { TaxationType } from '../../src/core/app-constants';
import { rulesFor } from '../../src/sale/cart/cart-sequences.testing';
import { sellItem } from '../../src/sale/cart/cart-data.testing';
import { changeCart } from '../../src/sale/cart/change-cart';
import { emptyCart } from '../../src/sale/cart/sale-cart';
import { linesToText } from '../../src/sale/cart/stored-cart';
import { promotionOf } from '../../src/calc/pos-core/cart/cart-data.testing';
import type { Figure } from '../figure';
import { medianTime } from '../median-time';

/**
 * Creates a product. One third of the products has no promotion, one third shares one, and each of the others has its
 * own.
 */
function itemOf(id: number) {
  const offered = Array.from({ length: 30 }, (_, i) => i * 3 + 1);
  const offer = promotionOf({
    id: 1,
    type: 'conditional',
    quantity: 2,
    itemIds: offered,
    y: { quantity: 1, isAll: 0, itemType: 'product', itemIds: offered },
  });
  const promotion = [undefined, offer, promotionOf({ id })][id % 3];
  return sellItem(id, 5 + (id % 37), {}, { promotion });
}

/**
 * Measures how long a tap on a product takes in carts of growing length: adding the product, calculating the totals,
 * and converting the lines to JSON for storage.
 */
export function measureSaleCart(): readonly Figure[] {
  return [false, true].flatMap((isPosReborn) => {
    const rules = rulesFor(TaxationType.INCLUSIVE, isPosReborn);
    return [10, 100, 1000].map((length) => {
      let cart = emptyCart();
      for (let id = 0; id < length; id++)
        cart = changeCart(cart, { type: 'add', item: itemOf(id) }, rules).cart;

      const item = itemOf(length >> 1);
      const value = medianTime(() => {
        linesToText(changeCart(cart, { type: 'add', item }, rules).cart.lines);
      });
      return {
        name: `A tap with ${length} lines, ${isPosReborn ? 'newer' : 'older'} back end`,
        value,
        unit: 'ms',
        detail: `${((value * 1000) / length).toFixed(0)} µs a line`,
        ...(length === 100 && { limit: 5 }),
      };
    });
  });
}
