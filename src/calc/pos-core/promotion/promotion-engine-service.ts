import { promotionCalculationService } from '../calculation/promotion-calculation-service';
import {
  type PromotionDiscountTypeConstant,
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../enums/offline-pos-enums';
import { isMoneyOff } from './is-money-off';
import { LineItemFinder } from './line-item-finder';
import type {
  LineItemPromotion,
  LineItemQuantity,
  Promotion,
  PromotionEngineResult,
  PromotionGroup,
  PromotionLineItem,
} from './promotion-types';
import { toPromotionDetails } from './to-promotion-details';

const calc = promotionCalculationService;

/** The group that is being filled with units that become cheaper. */
interface GroupCursor {
  id: number;
  /** Units in the group so far. */
  units: number;
}

/**
 * Decides which units of a cart get a promotion; what they then cost is computed elsewhere.
 *
 * A simple promotion covers every unit of its line. A conditional one is an offer "buy x, get y
 * cheaper": the line that carries it is the X line, and the units that become cheaper, its own or
 * those of other lines, are Y units. Each application of the offer is recorded as a group.
 *
 * The engine uses up the lines it is given: it sorts their list and lowers their quantities.
 */
export class PromotionEngineService {
  applyPromotionsToLineItems(lines: PromotionLineItem[]): PromotionEngineResult {
    const result: PromotionEngineResult = { lineItemPromotions: [], promotionGroups: [], promotions: [] };
    // Lines whose units are spoken for.
    const applied = new Set<number>();

    lines.sort((a, b) => b.quantity - a.quantity);
    const finder = new LineItemFinder(this.sortLineItemsByListPrice(lines));

    for (const line of lines) {
      const { promotion } = line;
      if (!promotion || applied.has(line.lineItemId)) continue;

      result.promotions.push(promotion);
      if (promotion.type === PromotionTypeConstant.Simple) {
        result.lineItemPromotions.push(this.createLineItemPromotion(line));
        applied.add(line.lineItemId);
      } else if (promotion.type === PromotionTypeConstant.Conditional && promotion.y) {
        const { lineItemPromotions: records, promotionGroups: groups } = result;
        const eligible = finder.findLineItems(promotion);
        records.push(...this.applyConditionalPromotion(line, lines, applied, records, groups, eligible));
      }
    }
    return result;
  }

  /**
   * Hands out the Y units that the units of `xLine` earn, cheapest lines first. Adds to `applied`
   * and `promotionGroups`, and returns the records of the lines that got units. Who has already found
   * the lines that the promotion can make cheaper passes them too, cheapest first.
   */
  applyConditionalPromotion(
    xLine: PromotionLineItem,
    lines: readonly PromotionLineItem[],
    applied: Set<number>,
    lineItemPromotions: readonly LineItemPromotion[],
    promotionGroups: PromotionGroup[],
    knownEligible?: readonly PromotionLineItem[],
  ): LineItemPromotion[] {
    const { promotion } = xLine;
    const x = promotion?.quantity ?? 0;
    const y = promotion?.y?.quantity ?? 0;
    // Too little was bought, or the offer has nothing to buy or nothing to get.
    if (!promotion || !(x > 0) || !(y > 0) || xLine.quantity < x) return [];

    const eligible =
      knownEligible ?? this.sortLineItemsByListPrice(this.getQualifiedLineItems(lines, promotion));
    const ownUnits = this.doesXExistInY(promotion, xLine.variantId, xLine.categoryIds)
      ? this.getApplicableXQuantityForPromotion(xLine.quantity, x, y)
      : 0;
    const ownAllowance = this.getOwnAllowance(xLine, eligible, x, y);
    let othersAllowance = this.getApplicableYQuantityForPromotion(xLine.quantity - ownUnits, x, y);

    const newPromotions: LineItemPromotion[] = [];
    const cursor: GroupCursor = { id: promotionGroups.length, units: 0 };
    for (const line of eligible) {
      const isOwn = line === xLine;
      const take = Math.min(isOwn ? ownAllowance : othersAllowance, isOwn ? ownUnits : line.quantity);
      if (!(take > 0)) continue;
      if (!isOwn && !this.isConditionalMoreFeasible(line, promotion, take)) continue;

      const earlier = lineItemPromotions.find(({ lineItem }) => lineItem.lineItemId === line.lineItemId);
      if (earlier?.promotionDetails.id === promotion.id) {
        earlier.promotionDetails.applicableQuantity += take;
      } else if (applied.has(line.lineItemId)) {
        continue;
      } else {
        newPromotions.push(this.createLineItemPromotion(line, take, promotion));
      }

      othersAllowance -= take;
      line.quantity -= take;
      xLine.quantity -= x * Math.ceil(take / y);
      // A line with a conditional promotion of its own may still run it with what is left.
      if (!line.promotion || line.promotion.type === PromotionTypeConstant.Simple) {
        applied.add(line.lineItemId);
      }

      this.pourIntoGroups(take, line, xLine, promotion, y, promotionGroups, cursor);
    }
    return newPromotions;
  }

  /** The line's own promotion unless another is given, for all its units unless fewer are given. */
  createLineItemPromotion(
    lineItem: PromotionLineItem,
    quantity = lineItem.quantity,
    promotion = lineItem.promotion,
  ): LineItemPromotion {
    if (!promotion) throw new Error('Promotion not found');

    return {
      lineItem,
      promotionDetails: toPromotionDetails(promotion, Math.min(quantity, lineItem.quantity)),
    };
  }

  /** The units that one application takes from the X line: its dearest ones. */
  getXLineItemQuantities(line: PromotionLineItem): LineItemQuantity[] {
    return takeUnits(line, line.promotion?.quantity ?? 0, 'dearestFirst');
  }

  /** The units of a line that become cheaper: its cheapest ones. */
  getYLineItemQuantities(line: PromotionLineItem, quantity: number): LineItemQuantity[] {
    return takeUnits(line, quantity, 'cheapestFirst');
  }

  /** One entry for each line, in the order in which the lines first appear. */
  groupLineItemQuantities(entries: readonly LineItemQuantity[]): LineItemQuantity[] {
    const byLine = new Map<number, LineItemQuantity>();
    for (const entry of entries) {
      const earlier = byLine.get(entry.lineItemId);
      if (earlier) earlier.quantity += entry.quantity;
      else byLine.set(entry.lineItemId, { ...entry });
    }
    return [...byLine.values()];
  }

  /** Whether units of the X line can themselves become cheaper. */
  doesXExistInY({ y }: Promotion, variantId: number, categoryIds: readonly number[]): boolean {
    if (!y) return false;
    if (y.isAll) return true;
    const ownIds = y.itemType === PromotionItemTypeConstant.Variant ? [variantId] : categoryIds;
    return ownIds.some((id) => y.itemIds.includes(id));
  }

  /**
   * Y units within a line's own quantity: y of each full block of x + y units, and of a last partial
   * block what it holds beyond x.
   */
  getApplicableXQuantityForPromotion(quantity: number, x: number, y: number): number {
    const block = calc.add(x, y);
    const rest = quantity % block;
    const fromFullBlocks = calc.multiply(calc.divide(calc.subtract(quantity, rest), block), y);
    return rest > x ? fromFullBlocks + calc.subtract(rest, x) : fromFullBlocks;
  }

  /** Y units that a bought quantity earns. */
  getApplicableYQuantityForPromotion(quantity: number, x: number, y: number): number {
    return quantity < x ? 0 : calc.multiply(y, Math.floor(calc.divide(quantity, x)));
  }

  /** Whether the promotion takes more off these units than a simple promotion takes off the whole line. */
  isConditionalMoreFeasible(line: PromotionLineItem, promotion: Promotion, quantity: number): boolean {
    const own = line.promotion;
    if (!own || own.type === PromotionTypeConstant.Conditional) return true;
    return (
      this.discountOffered(line.price, promotion.discountType, promotion.amount, quantity) >
      this.discountOffered(line.price, own.discountType, own.amount, line.quantity)
    );
  }

  discountOffered(
    price: number,
    discountType: PromotionDiscountTypeConstant,
    amount: number,
    quantity: number,
  ): number {
    return isMoneyOff(discountType)
      ? calc.multiply(amount, quantity)
      : calc.multiply(quantity, calc.multiply(price, calc.divide(amount, 100)));
  }

  /** Cheapest first. */
  sortLineItemsByListPrice(lines: readonly PromotionLineItem[]): PromotionLineItem[] {
    return [...lines].sort((a, b) => a.price - b.price);
  }

  /** The lines whose units the promotion can make cheaper. */
  getQualifiedLineItems(lines: readonly PromotionLineItem[], promotion: Promotion): PromotionLineItem[] {
    if (promotion.y?.isAll) return [...lines];
    switch (promotion.y?.itemType) {
      case PromotionItemTypeConstant.Category:
        return this.getQualifiedLineItemsByCategory(lines, promotion);
      case PromotionItemTypeConstant.Variant:
        return this.getQualifiedLineItemsByVariants(lines, promotion);
      default:
        return [];
    }
  }

  getQualifiedLineItemsByCategory(
    lines: readonly PromotionLineItem[],
    promotion: Promotion,
  ): PromotionLineItem[] {
    const categories = new Set(promotion.y?.itemIds);
    return lines.filter((line) => line.categoryIds.some((id) => categories.has(id)));
  }

  getQualifiedLineItemsByVariants(
    lines: readonly PromotionLineItem[],
    promotion: Promotion,
  ): PromotionLineItem[] {
    const variants = new Set(promotion.y?.itemIds);
    return lines.filter((line) => variants.has(line.variantId));
  }

  /** The units of a line that became cheaper. */
  getYPromotionQuantity(lineItemId: number, groups: readonly PromotionGroup[]): number {
    return sumOfUnits(
      lineItemId,
      groups.flatMap((group) => group.yLineItemQuantities),
    );
  }

  /** The units of a line that were bought to make others cheaper. */
  getXPromotionQuantity(lineItemId: number, groups: readonly PromotionGroup[]): number {
    return sumOfUnits(
      lineItemId,
      groups.flatMap((group) => group.xLineItemQuantities),
    );
  }

  getTotalPromotionQuantity(lineItemId: number, groups: readonly PromotionGroup[]): number {
    return this.getXPromotionQuantity(lineItemId, groups) + this.getYPromotionQuantity(lineItemId, groups);
  }

  /**
   * What cheaper lines leave the X line of the units that it earns. That can be more than its own
   * remaining units pay for; the last group then holds fewer than x X units.
   */
  private getOwnAllowance(
    xLine: PromotionLineItem,
    eligible: readonly PromotionLineItem[],
    x: number,
    y: number,
  ): number {
    let budget = this.getApplicableYQuantityForPromotion(xLine.quantity, x, y);
    for (const line of eligible) {
      if (line === xLine) return Math.min(budget, line.quantity);
      budget -= Math.min(budget, line.quantity);
    }
    return 0;
  }

  /** Records the units as applications of the promotion, with at most y of them in each. */
  private pourIntoGroups(
    units: number,
    line: PromotionLineItem,
    xLine: PromotionLineItem,
    promotion: Promotion,
    y: number,
    groups: PromotionGroup[],
    cursor: GroupCursor,
  ): void {
    let rest = units;
    while (rest > 0) {
      let group = groups[cursor.id];
      if (!group) {
        group = {
          id: cursor.id,
          promotionId: promotion.id,
          xLineItemQuantities: this.getXLineItemQuantities(xLine),
          yLineItemQuantities: [],
        };
        groups.push(group);
        cursor.units = 0;
      }

      // Of weighed goods there may be less than a whole unit.
      const part = Math.min(rest, Math.ceil(rest / y), calc.subtract(y, cursor.units));
      group.yLineItemQuantities = this.groupLineItemQuantities([
        ...group.yLineItemQuantities,
        ...this.getYLineItemQuantities(line, part),
      ]);
      cursor.units = calc.add(cursor.units, part);
      if (calc.subtract(y, cursor.units) <= 0) cursor.id += 1;
      rest = calc.subtract(rest, part);
    }
  }
}

export const promotionEngineService = new PromotionEngineService();

function sumOfUnits(lineItemId: number, entries: readonly LineItemQuantity[]): number {
  return entries.reduce((sum, entry) => (entry.lineItemId === lineItemId ? sum + entry.quantity : sum), 0);
}

/** The cart lines behind a line of the engine, to be used up in this order. */
interface ShareQueue {
  readonly shares: readonly LineItemQuantity[];
  /** The shares before this position are used up. */
  next: number;
}

type ShareOrder = 'dearestFirst' | 'cheapestFirst';

/**
 * Both orders of a line's shares, sorted when the first unit is taken. Sorting them again for every
 * group would make the cost of a line grow with the length of the cart.
 */
const shareQueues = new WeakMap<readonly LineItemQuantity[], Record<ShareOrder, ShareQueue>>();

function getShareQueue(shares: readonly LineItemQuantity[], order: ShareOrder): ShareQueue {
  let queues = shareQueues.get(shares);
  if (!queues) {
    const price = (share: LineItemQuantity): number => share.price ?? 0;
    queues = {
      dearestFirst: { shares: [...shares].sort((a, b) => price(b) - price(a)), next: 0 },
      cheapestFirst: { shares: [...shares].sort((a, b) => price(a) - price(b)), next: 0 },
    };
    shareQueues.set(shares, queues);
  }
  return queues[order];
}

/** Takes units from the cart lines behind this line until there are enough or none are left. */
function takeUnits(line: PromotionLineItem, quantity: number, order: ShareOrder): LineItemQuantity[] {
  const { lineItemId, variantId, price, xLineItemQuantities } = line;
  if (!xLineItemQuantities?.length) return [{ lineItemId, variantId, price, quantity }];

  const queue = getShareQueue(xLineItemQuantities, order);
  const taken: LineItemQuantity[] = [];
  let needed = quantity;
  for (let share = queue.shares[queue.next]; share && needed > 0; share = queue.shares[queue.next]) {
    const units = Math.min(share.quantity, needed);
    if (units > 0) {
      taken.push({ ...share, quantity: units });
      share.quantity -= units;
      needed -= units;
    }
    if (!(share.quantity > 0)) queue.next += 1;
  }
  return taken;
}
