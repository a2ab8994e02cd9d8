import { PromotionItemTypeConstant } from '../enums/offline-pos-enums';
import type { PromotionLineItem, PromotionYSide } from './promotion-types';

/**
 * Finds the few lines that an offer can make cheaper without walking through the whole cart, which
 * every line with an offer of its own would otherwise do.
 */
export class LineItemFinder {
  private readonly positionsByVariant = new Map<number, number[]>();
  private readonly positionsByCategory = new Map<number, number[]>();

  /** Answers given before: the lines of one offer all ask the same. */
  private readonly found = new Map<string, readonly PromotionLineItem[]>();

  constructor(private readonly lines: readonly PromotionLineItem[]) {
    for (const [position, line] of lines.entries()) {
      addTo(this.positionsByVariant, line.variantId, position);
      for (const categoryId of line.categoryIds) addTo(this.positionsByCategory, categoryId, position);
    }
  }

  /** In the order of the list. */
  findLineItems({ isAll, itemType, itemIds }: PromotionYSide): readonly PromotionLineItem[] {
    if (isAll) return this.lines;

    const key = `${itemType}:${itemIds.join()}`;
    const known = this.found.get(key);
    if (known) return known;

    const positionsById =
      itemType === PromotionItemTypeConstant.Category ? this.positionsByCategory : this.positionsByVariant;
    const positions = new Set(itemIds.flatMap((id) => positionsById.get(id) ?? []));
    const found = [...positions].sort((a, b) => a - b).flatMap((position) => this.lines[position] ?? []);
    this.found.set(key, found);
    return found;
  }
}

function addTo(positions: Map<number, number[]>, id: number, position: number): void {
  const known = positions.get(id);
  if (known) known.push(position);
  else positions.set(id, [position]);
}
