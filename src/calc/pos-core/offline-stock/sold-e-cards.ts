import type { CartLineItem } from '../cart/cart-types';

/** Keeps one gift card code for each sold unit. Lines with the same gift card get different codes. */
export function withSoldECards(lines: readonly CartLineItem[]): CartLineItem[] {
  const taken = new Set<number>();
  return lines.map((line) => {
    const eCards = line.eCards.filter(({ id }) => !taken.has(id)).slice(0, Math.max(0, line.quantity));
    eCards.forEach(({ id }) => taken.add(id));
    return { ...line, eCards };
  });
}
