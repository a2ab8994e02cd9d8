import { promotionOf } from '../../src/calc/pos-core/cart/cart-data.testing';
import { TaxationType } from '../../src/core/app-constants';
import { sellItem } from '../../src/sale/cart/cart-data.testing';
import { rulesFor } from '../../src/sale/cart/cart-sequences.testing';
import { changeCart } from '../../src/sale/cart/change-cart';
import { assignPromotions } from '../../src/sale/cart/promotions/assign-promotions';
import { type CartRules, emptyCart, type SaleCart } from '../../src/sale/cart/sale-cart';
import { linesToText } from '../../src/sale/cart/stored-cart';
import type { Figure } from '../figure';
import { medianTime } from '../median-time';

/**
 * Creates the benchmark product with this ID. A third of the benchmark's products have no promotion, a third share one,
 * and the rest have one each.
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

function cartOf(length: number, rules: CartRules): SaleCart {
  let cart = emptyCart();
  for (let id = 0; id < length; id++) cart = changeCart(cart, { type: 'add', item: itemOf(id) }, rules).cart;
  return cart;
}

function measure(name: string, lines: number, action: () => void): Figure {
  const value = medianTime(action);
  const detail = `${((value * 1000) / lines).toFixed(0)} µs a line`;
  return { name, value, unit: 'ms', detail, ...(lines === 100 && { limit: 5 }) };
}

/**
 * Measures how long a tap on a product takes in carts of different lengths. The time includes adding the product,
 * calculating the totals and converting the lines to JSON. The time for assigning the promotions is also measured
 * separately.
 */
export function measureSaleCart(): readonly Figure[] {
  const lengths = [10, 100, 1000];
  const taps = [false, true].flatMap((isPosReborn) => {
    const rules = rulesFor(TaxationType.INCLUSIVE, isPosReborn);
    return lengths.map((length) => {
      const cart = cartOf(length, rules);
      const item = itemOf(length >> 1);
      return measure(
        `A tap with ${length} lines, ${isPosReborn ? 'newer' : 'older'} back end`,
        length,
        () => {
          linesToText(changeCart(cart, { type: 'add', item }, rules).cart.lines);
        },
      );
    });
  });
  const rules = rulesFor(TaxationType.INCLUSIVE, false);
  const promotions = lengths.map((length) => {
    const { lines, priceMode } = cartOf(length, rules);
    return measure(`The promotions of ${length} lines`, length, () => {
      assignPromotions(lines, priceMode, rules);
    });
  });
  return [...taps, ...promotions];
}
