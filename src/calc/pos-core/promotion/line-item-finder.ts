import { PromotionItemTypeConstant } from '../enums/offline-pos-enums';
import type { Promotion, PromotionLineItem } from './promotion-types';

/**
 * Finds the lines that can get the discount of a promotion. The lines are indexed by variant and category, because
 * searching the whole cart for each promotion would be slow.
 */
export class LineItemFinder {
  private readonly positionsByVariant = new Map<number, number[]>();
  private readonly positionsByCategory = new Map<number, number[]>();

  /**
   * The lines found for each promotion ID. They are cached because several lines often have the same promotion, and the
   * same search would otherwise be repeated for each of them.
   */
  private readonly found = new Map<number, readonly PromotionLineItem[]>();

  constructor(private readonly lines: readonly PromotionLineItem[]) {
    for (const [position, line] of lines.entries()) {
      addTo(this.positionsByVariant, line.variantId, position);
      for (const categoryId of line.categoryIds) addTo(this.positionsByCategory, categoryId, position);
    }
  }

  /** Returns the lines that can get the discount of the promotion, in their original order. */
  findLineItems({ id, y }: Promotion): readonly PromotionLineItem[] {
    if (!y) return [];
    if (y.isAll) return this.lines;

    const known = this.found.get(id);
    if (known) return known;

    const positionsById =
      y.itemType === PromotionItemTypeConstant.Category ? this.positionsByCategory : this.positionsByVariant;
    const positions = new Set<number>();
    for (const itemId of y.itemIds) {
      // Look up each ID in the index. A promotion may list thousands of products, so comparing each ID with each line
      // would be slow.
      positionsById.get(itemId)?.forEach((position) => positions.add(position));
    }
    const found = [...positions].sort((a, b) => a - b).flatMap((position) => this.lines[position] ?? []);
    this.found.set(id, found);
    return found;
  }
}

function addTo(positions: Map<number, number[]>, id: number, position: number): void {
  const known = positions.get(id);
  if (known) known.push(position);
  else positions.set(id, [position]);
}
