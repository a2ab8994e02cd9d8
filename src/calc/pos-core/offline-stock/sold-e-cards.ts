import type { CartLineItem } from '../cart/cart-types';

/**
 * The lines with the e-card codes that they sell, one for each unit. A line comes with every unsold
 * code of its variant, and lines of one variant come with the same codes: each takes the first that
 * the lines before it have left.
 */
export function withSoldECards(lines: readonly CartLineItem[]): CartLineItem[] {
  const taken = new Set<number>();
  return lines.map((line) => {
    const eCards = line.eCards.filter(({ id }) => !taken.has(id)).slice(0, Math.max(0, line.quantity));
    eCards.forEach(({ id }) => taken.add(id));
    return { ...line, eCards };
  });
}
