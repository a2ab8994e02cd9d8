import { PromotionEngineService as CartPromotionEngineService } from '../pos-core/promotion/promotion-engine-service';
import type { LineItemQuantity, PromotionLineItem } from '../pos-core/promotion/promotion-types';

/**
 * The promotions that the sell screens show. Only one thing differs from the cart's engine: of the
 * cart lines behind a line, those with the most units left give theirs first, whatever they cost.
 */
export class PromotionEngineService extends CartPromotionEngineService {
  override getXLineItemQuantities(line: PromotionLineItem): LineItemQuantity[] {
    return takeFromLargest(line, line.promotion?.quantity ?? 0);
  }

  override getYLineItemQuantities(line: PromotionLineItem, quantity: number): LineItemQuantity[] {
    return takeFromLargest(line, quantity);
  }
}

export const promotionEngineService = new PromotionEngineService();

function takeFromLargest(
  { lineItemId, variantId, xLineItemQuantities: shares }: PromotionLineItem,
  quantity: number,
): LineItemQuantity[] {
  if (!shares?.length) return [{ lineItemId, variantId, quantity }];

  const taken: LineItemQuantity[] = [];
  let needed = quantity;
  while (needed > 0) {
    // Sorted in place: among equals the order that earlier takes have left decides.
    const [largest] = shares.sort((a, b) => b.quantity - a.quantity);
    if (!largest || !(largest.quantity > 0)) break;

    const units = Math.min(largest.quantity, needed);
    taken.push({ lineItemId: largest.lineItemId, variantId: largest.variantId, quantity: units });
    largest.quantity -= units;
    needed -= units;
  }
  return taken;
}
