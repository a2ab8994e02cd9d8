/*
 * Checks how a variant gets its single promotion, either by priority among the active promotions
 * or from a row in the older data format. Both methods change the variant they receive and return
 * that same object, so the tests can check either one.
 */
import { describe, expect, it } from 'vitest';
import { promotionOf } from '../cart/cart-data.testing';
import { promotionService } from './promotion-service';
import type { ActivePromotions, Promotion } from './promotion-types';

describe('the promotion of a variant', () => {
  const own = promotionOf({ id: 1, itemIds: [5] });
  const ofCategory = promotionOf({ id: 2, itemType: 'category', itemIds: [8, 9] });
  const ofAll = promotionOf({ id: 3, isAll: 1 });
  const active: ActivePromotions = {
    productSpecific: [own],
    categorySpecific: [ofCategory],
    forAllProducts: [ofAll],
  };

  // In the first row, variant 5 matches its own promotion and, through category 9, also the one
  // for categories, so only the priority decides. In the second row, one matching category (9) is
  // enough, although 7 matches nothing.
  it.each<[string, number, number[], ActivePromotions, Promotion | undefined]>([
    ['one for the variant itself, rather than one for its category', 5, [9], active, own],
    ['one for its category, rather than one for all products', 6, [7, 9], active, ofCategory],
    ['one for all products if no other applies', 6, [], active, ofAll],
    ['none if no promotion applies', 6, [], { ...active, forAllProducts: [] }, undefined],
  ])('chooses the promotion of a variant: %s', (_, id, categoryIds, answer, expected) => {
    // The variant starts with promotion 99, so the last row also proves that an old promotion is
    // replaced by `undefined` when nothing applies.
    const variant = { id, promotion: promotionOf({ id: 99 }) };
    expect(promotionService.mapPromotionToVariant(categoryIds, variant, answer)).toBe(variant);
    expect(variant.promotion).toBe(expected);
  });

  it('a promotion in the older data format applies only to the variants that it lists', () => {
    const { id, name, startDate, endDate, discountType, amount } = promotionOf({ id: 4 });
    const type = 'simple' as const;
    const row = { id, name, startDate, endDate, type, discountType, amount, promotionVariants: [5] };

    // The row has no `isAllProducts`, so the result gets `isAll: 0`, and its `promotionVariants`
    // become `itemIds`.
    const variant = promotionService.mapSimplePromotionToVariant({ id: 5 }, { variantSpecific: [row] });
    expect(variant).toEqual({ id: 5, promotion: promotionOf({ id: 4, itemIds: [5] }) });

    // No promotion in `variantSpecific` applies to this variant, so the variant keeps its earlier promotion.
    const other = { id: 6, promotion: own };
    promotionService.mapSimplePromotionToVariant(other, { variantSpecific: [row], forAllProducts: null });
    expect(other.promotion).toBe(own);
  });
});
