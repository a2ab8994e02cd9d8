/*
 * Describes what is expected of a promotion on a cart line: its amount, how it is given and taken
 * back, and which values the promotion engine receives. The lines are plain objects, and the
 * second test passes one of them through several calls that change it in place, so its steps
 * depend on their order.
 */
import { expect, it } from 'vitest';
import type { PromotionDetails } from '../calc/pos-core/promotion/promotion-types';
import { DiscountType, TaxationType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import { HERE, productVariant, stockRow, vat } from '../offline/catalogue/variant-test-data';
import { type PromotedLine, SalePromoService } from './sale-promo-service';

const service = new SalePromoService();
const register = { stockLocationId: HERE };

it('counts a promotion’s amount in money or percent', () => {
  // Half of 2 × 10 is 10.
  expect(service.calculatePromotionAmount(DiscountType.PERCENTAGE, 50, 2, 10)).toBe(10);
  // The amount 50 is more than the line's 2 × 10, so 20 is expected.
  expect(service.calculatePromotionAmount(DiscountType.FIXED, 50, 2, 10)).toBe(20);
});

it('gives a line a promotion and takes it back, price included', () => {
  const promotion: PromotionDetails = {
    id: 3,
    name: 'Ramadan',
    type: 'simple',
    discountType: 'percentage',
    amount: 10,
    quantity: 0,
    startDate: '2027-02-01T00:00:00Z',
    endDate: '2027-03-01T00:00:00Z',
    applicableQuantity: 2,
  };
  const variant = productVariant(1, { ProductVariantToStockLocations: [stockRow({ retailPrice: 50 })] });
  const line: PromotedLine = { variant, retailPrice: 45 };

  // Without a promotion on the line, its price of 45 has to stay, even though the stock row says
  // 50.
  service.removePromotionFromCartItem(line, register);
  expect(line).toEqual({ variant, retailPrice: 45 });

  service.setPromotionsToCartItem(line, promotion);
  // The 2 matches applicableQuantity, as quantity is 0 in this promotion.
  expect(line).toMatchObject({ promotion: 'Ramadan', promotionQuantity: 2, promotionPayload: promotion });

  // This time the line has a promotion, so the stock row's price of 50 is expected back.
  service.removePromotionFromCartItem(line, register);
  expect(line).toMatchObject({ promotion: '', promotionPayload: null, hasPromotion: false, retailPrice: 50 });
});

it('tells the promotion engine the line’s price without tax and all its categories', () => {
  const category = (id: number, ...parentIds: number[]) => ({
    id,
    name: '',
    parents: parentIds.map((parentId) => ({ id: parentId, name: '' })),
  });
  const Product = { id: 4, name: 'Shirt', type: ProductType.SIMPLE, categoryId: 7 };
  const line = { variant: productVariant(1, { Product }), price: '115', quantity: '2', taxDetails: vat };
  const sellTaxation = TaxationType.INCLUSIVE;

  const item = service.mapProductToLineItem(line, 0, { sellTaxStatus: sellTaxation }, [category(7, 3, 1)], {
    sellTaxation,
  });

  // The strings are expected as numbers, and 115 with tax as 100 without it. Category 7 comes
  // before its parents 3 and 1.
  expect(item).toMatchObject({ price: 115, priceExclusive: 100, quantity: 2, categoryIds: [7, 3, 1] });
  // An ID that isn't among the categories gives just itself, and 0 gives an empty list.
  expect(service.getAllCategoryIdsOfVariant(8, [category(7, 3, 1)])).toEqual([8]);
  expect(service.getAllCategoryIdsOfVariant(0, [category(7, 3, 1)])).toEqual([]);
});
