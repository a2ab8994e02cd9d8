import type { CartLineItem } from '../cart/cart-types';

/**
 * Keeps only as many gift card codes on each line as the line has units. Two lines with the same gift card may start
 * with the same list of codes, so the second line skips the codes that the first line has taken.
 */
export function withSoldECards(lines: readonly CartLineItem[]): CartLineItem[] {
  const taken = new Set<number>();
  return lines.map((line) => {
    const eCards = line.eCards.filter(({ id }) => !taken.has(id)).slice(0, Math.max(0, line.quantity));
    eCards.forEach(({ id }) => taken.add(id));
    return { ...line, eCards };
  });
}
