import {
  buildSellCart,
  type SellCartInput,
  type SellCartLine,
} from '../../src/calc/pos-core/cart/build-sell-cart';
import { extraOf, promotionOf, variantOf } from '../../src/calc/pos-core/cart/cart-data.testing';
import type { Promotion } from '../../src/calc/pos-core/promotion/promotion-types';
import type { Figure } from '../figure';
import { medianTime } from '../median-time';

const categoryId = 9;

/** Creates the promotion "buy two, get one at half price". */
function offer(id: number, itemType: Promotion['itemType'], itemIds: readonly number[]): Promotion {
  const y = { quantity: 1, isAll: 0, itemType, itemIds };
  return promotionOf({ id, type: 'conditional', amount: 50, quantity: 2, itemType, itemIds, y });
}

/** The kinds of promotion to measure. Each function returns the promotion for the product with the given ID. */
const promotionMixes: Record<string, (variantId: number) => Promotion> = {
  'simple promotions': (variantId) => promotionOf({ id: variantId }),
  'one offer on a category': () => offer(1, 'category', [categoryId]),
  'one offer on 3,000 products': () =>
    offer(
      1,
      'product',
      Array.from({ length: 3000 }, (_, id) => id),
    ),
  // Products 0 to 9 share one promotion, products 10 to 19 share the next one, and so on.
  'offers on ten products each': (variantId) => {
    const first = variantId - (variantId % 10);
    return offer(
      first + 1,
      'product',
      Array.from({ length: 10 }, (_, i) => first + i),
    );
  },
};

const input: SellCartInput = {
  priceMode: 'Retail',
  taxMode: 'Exclusive',
  validationSettings: { allowInsufficientStock: false, allowCostGreaterThanPrice: false, discountLimit: 0.5 },
  invoiceDiscount: 0.05,
};

function linesWith(count: number, promotionOfVariant: (variantId: number) => Promotion): SellCartLine[] {
  return Array.from({ length: count }, (_, variantId) => ({
    variant: variantOf(5 + (variantId % 37), variantId, {
      categoryIds: [categoryId],
      promotions: [promotionOfVariant(variantId)],
      extras: [extraOf(2, 5001), extraOf(3, 5002)],
      cost: 1,
    }),
    quantity: 1 + (variantId % 4),
    extras: [{ id: 5001, quantity: 1 }],
  }));
}

/**
 * Measures how long it takes to price a whole cart at once, including its promotions. The time per line shouldn't grow
 * with the cart. For a cart that is filled product by product, see `measureSaleCart`.
 */
export function measureCarts(): readonly Figure[] {
  const measure = (name: string, lines: number, action: () => void): Figure => {
    const value = medianTime(action);
    const detail = `${((value * 1000) / lines).toFixed(0)} µs a line`;
    return { name: `${lines} lines, ${name}`, value, unit: 'ms', detail, ...(lines === 100 && { limit: 5 }) };
  };
  const lengths = [10, 100, 1000];

  return Object.entries(promotionMixes).flatMap(([promotions, promotionOfVariant]) =>
    lengths.map((length) => {
      const lines = linesWith(length, promotionOfVariant);
      return measure(promotions, length, () => buildSellCart(input, lines));
    }),
  );
}
