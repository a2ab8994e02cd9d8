import type { CartLineItem } from '../cart/cart-types';

/**
 * Keeps one gift card code for each unit of a line, and removes the codes that aren't sold. All lines of a variant
 * start with the same list of unsold codes, so each line skips the codes that earlier lines have taken.
 */
export function withSoldECards(lines: readonly CartLineItem[]): CartLineItem[] {
  const taken = new Set<number>();
  return lines.map((line) => {
    const eCards = line.eCards.filter(({ id }) => !taken.has(id)).slice(0, Math.max(0, line.quantity));
    eCards.forEach(({ id }) => taken.add(id));
    return { ...line, eCards };
  });
}
