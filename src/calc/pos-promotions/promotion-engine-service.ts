import { PromotionEngineService as CartPromotionEngineService } from '../pos-core/promotion/promotion-engine-service';
import type { LineItemQuantity, PromotionLineItem } from '../pos-core/promotion/promotion-types';

/** A promotion engine for other programs. It ignores prices and first uses the cart line with the most units. */
export class PromotionEngineService extends CartPromotionEngineService {
  override getXLineItemQuantities(line: PromotionLineItem): LineItemQuantity[] {
    return takeFromLargest(line, line.promotion?.quantity ?? 0);
  }

  override getYLineItemQuantities(line: PromotionLineItem, quantity: number): LineItemQuantity[] {
    return takeFromLargest(line, quantity);
  }
}

export const promotionEngineService = new PromotionEngineService();

/** Caches which of the given cart lines still have unused units. The line with the most unused units comes first. */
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

/** Puts a cart line back into the queue. The queue stays sorted: the line with the most unused units comes first. */
function putBack(share: LineItemQuantity, queue: LineItemQuantity[]): void {
  const next = queue.findIndex(({ quantity }) => quantity <= share.quantity);
  queue.splice(next < 0 ? queue.length : next, 0, share);
}
