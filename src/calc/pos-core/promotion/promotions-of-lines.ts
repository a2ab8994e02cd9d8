import { PromotionTypeConstant } from '../enums/offline-pos-enums';
import type { PromotionDetails, PromotionEngineResult } from './promotion-types';

/**
 * The promotion of each cart line, for the units that get it; the engine knows the lines by their
 * positions. Units that were only bought towards an offer stay at their price. A simple promotion covers
 * the whole line, and no more than that when other lines hold the same variant.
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
    if (!details || (!granted && details.type !== PromotionTypeConstant.Simple)) return undefined;
    return { ...details, applicableQuantity: granted?.units ?? quantity };
  });
}
