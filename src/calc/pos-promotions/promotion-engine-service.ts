import { PromotionEngineService as CartPromotionEngineService } from '../pos-core/promotion/promotion-engine-service';
import type { LineItemQuantity, PromotionLineItem } from '../pos-core/promotion/promotion-types';

/**
 * A promotion engine for other programs that use the calculation library in `src/calc/`. The app has its own code for
 * promotions in `src/sale/cart/promotions/`.
 *
 * If a promotion needs only some of the units in the cart, the engine has to choose these units. For example, a
 * promotion needs 3 shirts, and the cart has one line with 4 shirts and one with 2. This engine begins with the line
 * that has the most unused shirts. The engine in `pos-core` chooses the shirts by price.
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

/**
 * The cart lines to which a promotion can still be applied, because it hasn't used all of their units yet. The line
 * with the most unused units comes first and is used next. The key is the list of all cart lines that share the
 * promotion.
 */
const shareQueues = new WeakMap<readonly LineItemQuantity[], LineItemQuantity[]>();

function takeFromLargest(
  { lineItemId, variantId, xLineItemQuantities: shares }: PromotionLineItem,
  quantity: number,
): LineItemQuantity[] {
  if (!shares?.length) return [{ lineItemId, variantId, quantity }];

  const queue = shareQueues.get(shares) ?? [...shares].sort((a, b) => b.quantity - a.quantity);
  shareQueues.set(shares, queue);

  const taken: LineItemQuantity[] = [];
  let needed = quantity;
  while (needed > 0) {
    const largest = queue.shift();
    if (!largest || !(largest.quantity > 0)) break;

    const units = Math.min(largest.quantity, needed);
    taken.push({ lineItemId: largest.lineItemId, variantId: largest.variantId, quantity: units });
    largest.quantity -= units;
    needed -= units;
    if (largest.quantity > 0) putBack(largest, queue);
  }
  return taken;
}

/**
 * Puts a cart line back into the queue after the promotion has used some of its units. The queue is sorted by the
 * number of units left, highest first. If other lines have the same number left, this line goes in front of them.
 */
function putBack(share: LineItemQuantity, queue: LineItemQuantity[]): void {
  const next = queue.findIndex(({ quantity }) => quantity <= share.quantity);
  queue.splice(next < 0 ? queue.length : next, 0, share);
}
