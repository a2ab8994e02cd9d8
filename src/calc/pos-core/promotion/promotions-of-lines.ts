import { kindOfPromotion } from './promotion-kinds';
import type { PromotionDetails, PromotionEngineResult } from './promotion-types';

/**
 * Returns an array with one entry for each cart line: the line's promotion, and how many of its units get the discount.
 * The entry is `undefined` if the line gets no discount itself, even if its product earns the customer a discount on
 * another line.
 *
 * In the second argument, each `lineItemId` must be the position of a line in `lines`.
 */
export function promotionsOfLines(
  lines: readonly { readonly variantId: number; readonly quantity: number }[],
  { lineItemPromotions, promotionGroups }: PromotionEngineResult,
): (PromotionDetails | undefined)[] {
  const byPromotion = new Map<number, PromotionDetails>();
  const byVariant = new Map<number, PromotionDetails>();
  for (const { lineItem, promotionDetails } of lineItemPromotions) {
    if (!byPromotion.has(promotionDetails.id)) byPromotion.set(promotionDetails.id, promotionDetails);
    if (!byVariant.has(lineItem.variantId)) byVariant.set(lineItem.variantId, promotionDetails);
  }
  const cheaperUnits = new Map<number, { readonly promotionId: number; units: number }>();
  for (const { promotionId, yLineItemQuantities } of promotionGroups) {
    for (const { lineItemId, quantity } of yLineItemQuantities) {
      const granted = cheaperUnits.get(lineItemId);
      if (granted) granted.units += quantity;
      else cheaperUnits.set(lineItemId, { promotionId, units: quantity });
    }
  }

  return lines.map(({ variantId, quantity }, position) => {
    const granted = cheaperUnits.get(position);
    const details = (granted && byPromotion.get(granted.promotionId)) ?? byVariant.get(variantId);
    if (!details || (!granted && kindOfPromotion(details)?.discountedUnits !== 'all')) return undefined;
    return { ...details, applicableQuantity: granted?.units ?? quantity };
  });
}
