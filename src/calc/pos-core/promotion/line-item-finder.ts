import { PromotionItemTypeConstant } from '../enums/offline-pos-enums';
import type { Promotion, PromotionLineItem } from './promotion-types';

/**
 * Finds the few lines that an offer can make cheaper without walking through the whole cart, which
 * every line with an offer of its own would otherwise do.
 */
export class LineItemFinder {
  private readonly positionsByVariant = new Map<number, number[]>();
  private readonly positionsByCategory = new Map<number, number[]>();

  /** Answers by promotion: the lines of one offer all ask the same. */
  private readonly found = new Map<number, readonly PromotionLineItem[]>();

  constructor(private readonly lines: readonly PromotionLineItem[]) {
    for (const [position, line] of lines.entries()) {
      addTo(this.positionsByVariant, line.variantId, position);
      for (const categoryId of line.categoryIds) addTo(this.positionsByCategory, categoryId, position);
    }
  }

  /** The lines that the promotion can make cheaper, in the order of the list. */
  findLineItems({ id, y }: Promotion): readonly PromotionLineItem[] {
    if (!y) return [];
    if (y.isAll) return this.lines;

    const known = this.found.get(id);
    if (known) return known;

    const positionsById =
      y.itemType === PromotionItemTypeConstant.Category ? this.positionsByCategory : this.positionsByVariant;
    const positions = new Set<number>();
    for (const itemId of y.itemIds) {
      // An offer may name thousands of products, and few of them are in the cart.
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
