import { PromotionEngineService as CartPromotionEngineService } from '../pos-core/promotion/promotion-engine-service';
import type { LineItemQuantity, PromotionLineItem } from '../pos-core/promotion/promotion-types';

/**
 * A promotion engine for other programs that use the calculation library in `src/calc/`. The app has its own code for
 * promotions in `src/sale/cart/promotions/`.
 *
 * If a promotion such as "buy 2, get 1 free" applies to only 3 of the 5 shirts in the cart, this engine takes them
 * first from the cart line with the most shirts that aren't in a promotion yet. The engine in `pos-core` chooses them
 * by price.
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
 * For each list of cart lines that share a promotion, the lines that still have units without the promotion. The line
 * with the most such units comes first, because the promotion is applied to it next.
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
