import type { CartLineItem } from '../cart/cart-types';

/**
 * Reduces the gift card codes of each line to the codes that are sold on it, one for each unit. Every line of a variant
 * starts with the same list of unsold codes, so each line takes the first codes that the lines before it haven't taken.
 */
export function withSoldECards(lines: readonly CartLineItem[]): CartLineItem[] {
  const taken = new Set<number>();
  return lines.map((line) => {
    const eCards = line.eCards.filter(({ id }) => !taken.has(id)).slice(0, Math.max(0, line.quantity));
    eCards.forEach(({ id }) => taken.add(id));
    return { ...line, eCards };
  });
}
