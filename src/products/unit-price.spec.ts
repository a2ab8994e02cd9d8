/*
 * Checks the discount and tax arithmetic for unit prices with round numbers that can be worked out
 * by hand.
 */
import { expect, it } from 'vitest';
import { DiscountType, TaxationType } from '../core/app-constants';
import { compositeVariant, part, productVariant, stockRow } from './variant-data.testing';
import { getPriceAfterPromotion, getPromotionAmount, getVariantPriceExclusive } from './unit-price';

// The columns are type, amount, discount and remaining price. A fixed amount of 100 is capped at
// the price of 80, so the price never drops below 0.
it.each([
  [DiscountType.PERCENTAGE, 25, 20, 60],
  [DiscountType.FIXED, 15, 15, 65],
  [DiscountType.FIXED, 100, 80, 0],
  [DiscountType.FreeProduct, 100, 80, 0],
])('takes a promotion of type %s and amount %d off a price of 80', (discountType, amount, off, left) => {
  expect(getPromotionAmount({ discountType, amount }, 80)).toBe(off);
  expect(getPriceAfterPromotion(80, amount, discountType)).toBe(left);
});

it('removes the tax from prices that include it', () => {
  const configuration = { sellTaxStatus: TaxationType.INCLUSIVE, costTaxStatus: TaxationType.EXCLUSIVE };
  const costing = (retailPrice: number) => ({
    ProductVariantToStockLocations: [stockRow({ retailPrice, cost: 23 })],
  });
  // The tax rate of the default row is 15%, so 115 / 1.15 = 100. The cost of 23 is already without
  // tax and stays the same.
  const variant = productVariant(1, costing(115));
  expect(getVariantPriceExclusive(variant, configuration)).toBe(100);
  expect(getVariantPriceExclusive(variant, configuration, 'cost')).toBe(23);

  // The parts add up to 2 × 10 + 1 × 5 = 25. The empty configuration removes no tax.
  const composite = compositeVariant(2, [part(1, 2, costing(10)), part(1, 1, costing(5))]);
  expect(getVariantPriceExclusive(composite, {})).toBe(25);
});
