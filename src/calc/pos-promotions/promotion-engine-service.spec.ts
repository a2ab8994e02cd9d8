import { describe, expect, it } from 'vitest';
import { promotionOf } from '../pos-core/cart/cart-data.testing';
import type { PromotionGroup } from '../pos-core/promotion/promotion-types';
import { promotionEngineService } from './promotion-engine-service';

/** The promotion "buy 2 units, get a discount on 1 unit" for all products of category 7. */
const offer = promotionOf({
  type: 'conditional',
  quantity: 2,
  itemType: 'category',
  itemIds: [7],
  y: { quantity: 1, isAll: 0, itemType: 'category', itemIds: [7] },
});

/**
 * Returns one line that combines cart lines with these quantities. If several cart lines share a promotion, the
 * promotion engine expects them in this form.
 */
function grouped(...quantities: number[]) {
  return {
    lineItemId: 0,
    variantId: 100,
    categoryIds: [7],
    price: 30,
    promotion: offer,
    quantity: quantities.reduce((sum, quantity) => sum + quantity, 0),
    xLineItemQuantities: quantities.map((quantity, line) => ({
      lineItemId: line,
      variantId: 100 + line,
      quantity,
    })),
  };
}

/**
 * Returns the bought units (x) and the discounted units (y) of each cart line. For example, `x: { 0: 2 }` means that
 * two units of cart line 0 were bought.
 */
function unitsOf({ xLineItemQuantities, yLineItemQuantities }: PromotionGroup) {
  const byLine = (entries: PromotionGroup['xLineItemQuantities']) =>
    Object.fromEntries(entries.map(({ lineItemId, quantity }) => [lineItemId, quantity]));
  return { x: byLine(xLineItemQuantities), y: byLine(yLineItemQuantities) };
}

describe('PromotionEngineService in pos-promotions', () => {
  it.each([
    {
      quantities: [1, 2, 3],
      groups: [
        { x: { 2: 2 }, y: { 1: 1 } },
        { x: { 1: 1, 2: 1 }, y: { 0: 1 } },
      ],
    },
    {
      quantities: [2, 2, 2],
      groups: [
        { x: { 0: 2 }, y: { 1: 1 } },
        { x: { 2: 2 }, y: { 1: 1 } },
      ],
    },
  ])(
    'a promotion takes units from the cart line with the most units first: $quantities',
    ({ quantities, groups }) => {
      const result = promotionEngineService.applyPromotionsToLineItems([grouped(...quantities)]);

      expect(result.promotionGroups.map(unitsOf)).toEqual(groups);
      expect(result.promotionGroups[0]?.yLineItemQuantities).toStrictEqual([
        { lineItemId: 1, variantId: 101, quantity: 1 },
      ]);
      expect(result.lineItemPromotions.map((line) => line.promotionDetails.applicableQuantity)).toEqual([2]);
    },
  );

  it('with seven units in the cart, a "buy 2, get 1" promotion applies twice, and one unit is left over', () => {
    const other = { ...grouped(1), lineItemId: 9, variantId: 900, price: 4, promotion: undefined };
    const shares = [{ lineItemId: 9, variantId: 900, quantity: 1 }];
    const lines = [grouped(6), { ...other, xLineItemQuantities: shares }];

    expect(promotionEngineService.applyPromotionsToLineItems(lines).promotionGroups.map(unitsOf)).toEqual([
      { x: { 0: 2 }, y: { 9: 1 } },
      { x: { 0: 2 }, y: { 0: 1 } },
      { x: { 0: 1 }, y: {} },
    ]);
  });
});
