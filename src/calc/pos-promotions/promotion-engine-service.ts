import { PromotionEngineService as CartPromotionEngineService } from '../pos-core/promotion/promotion-engine-service';
import type { LineItemQuantity, PromotionLineItem } from '../pos-core/promotion/promotion-types';

/**
 * A promotion engine for other programs that use the calculation library in `src/calc/`. The app doesn't use this
 * engine: it has its own code for promotions in `src/sale/cart/promotions/`.
 *
 * A promotion such as "buy 2, get 1 free" may use only some of the units in the cart. This engine takes these units
 * from the cart line with the most unused units. The engine in `pos-core` chooses the units by price instead.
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
 * The key is a list of cart lines that share a promotion. The value contains only the lines with units that the
 * promotion hasn't used yet. The line with the most unused units comes first.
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
 * Puts a cart line back into the queue after the promotion has used some of its units. The queue stays sorted: the line
 * with the most units left comes first. Among lines with equally many units, this cart line comes first.
 */
function putBack(share: LineItemQuantity, queue: LineItemQuantity[]): void {
  const next = queue.findIndex(({ quantity }) => quantity <= share.quantity);
  queue.splice(next < 0 ? queue.length : next, 0, share);
}
