import { emptyCart, extraOf, promotionOf, variantOf } from '../../src/calc/pos-core/cart/cart-test-data';
import type { Cart } from '../../src/calc/pos-core/cart/cart-types';
import { sellCartService } from '../../src/calc/pos-core/cart/sell-cart-service';
import type { Promotion } from '../../src/calc/pos-core/promotion/promotion-types';
import { medianTime } from '../median-time';

const categoryId = 9;

/** Buy two, get one at half the price. */
function offer(id: number, itemType: Promotion['itemType'], itemIds: readonly number[]): Promotion {
  const y = { quantity: 1, isAll: 0, itemType, itemIds };
  return promotionOf({ id, type: 'conditional', amount: 50, quantity: 2, itemType, itemIds, y });
}

/** The promotion of each line, by the variant's number. */
const promotionMixes: Record<string, (variantId: number) => Promotion> = {
  'simple promotions': (variantId) => promotionOf({ id: variantId }),
  'one offer on a category': () => offer(1, 'category', [categoryId]),
  // Ten variants in a row share an offer.
  'offers on ten products each': (variantId) => {
    const first = variantId - (variantId % 10);
    return offer(
      first + 1,
      'product',
      Array.from({ length: 10 }, (_, i) => first + i),
    );
  },
};

function cartWith(lines: number, promotionOfVariant: (variantId: number) => Promotion): Cart {
  const empty = emptyCart({
    validationSettings: {
      allowInsufficientStock: false,
      allowCostGreaterThanPrice: false,
      discountLimit: 0.5,
    },
  });
  const lineItems = Array.from({ length: lines }, (_, variantId) => {
    const variant = variantOf(5 + (variantId % 37), variantId, {
      categoryIds: [categoryId],
      promotions: [promotionOfVariant(variantId)],
      extras: [extraOf(2, 5001), extraOf(3, 5002)],
      cost: 1,
    });
    const line = sellCartService.mapVariantToLineItem(variant, 'Retail', { quantity: 1 + (variantId % 4) });
    return { ...line, extras: line.extras.map((extra) => ({ ...extra, quantity: 1 })) };
  });
  return sellCartService.updateInvoiceDiscount({ ...empty, lineItems }, 0.05, 'Percentage');
}

/** What a tap on a cart costs, for carts of growing length: the cost of a line should stay the same. */
export function measureCarts(): { name: string; value: string }[] {
  return Object.entries(promotionMixes).flatMap(([promotions, promotionOfVariant]) =>
    [10, 100, 1000].map((lines) => {
      const cart = cartWith(lines, promotionOfVariant);
      const time = medianTime(() => sellCartService.calculateCart(cart));
      return {
        name: `${lines} lines with extras, ${promotions}`,
        value: `${time.toFixed(2)} ms, ${((time * 1000) / lines).toFixed(0)} µs a line`,
      };
    }),
  );
}
