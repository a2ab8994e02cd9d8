import { promotionCalculationService } from '../calculation/promotion-calculation-service';
import {
  type PromotionDiscountTypeConstant,
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../enums/offline-pos-enums';
import { isFixedAmount } from './is-fixed-amount';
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

/**
 * The group to which the engine is currently adding units. Each time a promotion is applied, its units form a group:
 * for "buy 2, get 1 free", the two bought units and the free one.
 */
interface GroupCursor {
  id: number;
  /**
   * The number of units in the group that have got the discount so far. With "buy 2, get 1 free", each group has only
   * one free unit, so the group is complete when this number is 1.
   */
  units: number;
}

/**
 * Decides which units in a cart get the discount of a promotion. Doesn't calculate the new prices. Used for the `Cart`
 * of the calculation library in `src/calc/`; the app's own cart uses `src/sale/cart/promotions/`.
 *
 * A simple promotion applies to every unit of its line. A conditional promotion is, for example, "buy 2 coffees, get 1
 * cake at half price". The line with the coffees has the promotion and is called the X line. Each time the promotion is
 * applied, the 2 coffees and the cake are recorded as a group.
 *
 * The engine sorts the list that it is given, and subtracts the used units from the quantities. Pass copies if you
 * still need the original lines.
 */
export class PromotionEngineService {
  applyPromotionsToLineItems(lines: PromotionLineItem[]): PromotionEngineResult {
    const result: PromotionEngineResult = { lineItemPromotions: [], promotionGroups: [], promotions: [] };
    // The IDs of the lines that already get a discount and can't get another one.
    const applied = new Set<number>();

    lines.sort((a, b) => b.quantity - a.quantity);
    const finder = new LineItemFinder(this.sortLineItemsByListPrice(lines));

    for (const line of lines) {
      const { promotion } = line;
      if (!promotion || applied.has(line.lineItemId)) continue;

      result.promotions.push(promotion);
      switch (promotion.type) {
        case PromotionTypeConstant.Simple:
          result.lineItemPromotions.push(this.createLineItemPromotion(line));
          applied.add(line.lineItemId);
          break;
        case PromotionTypeConstant.Conditional:
          if (promotion.y) {
            const { lineItemPromotions: records, promotionGroups: groups } = result;
            const eligible = finder.findLineItems(promotion);
            records.push(...this.applyConditionalPromotion(line, lines, applied, records, groups, eligible));
          }
          break;
        default:
          promotion.type satisfies undefined;
      }
    }
    return result;
  }

  /**
   * Applies the promotion of `xLine`, such as "buy 2, get 1 free", to the cheapest units that can get the discount, and
   * returns the newly discounted lines. The method changes its arguments, so that no unit is used for two promotions:
   * the used units are subtracted from the lines and recorded in `promotionGroups`.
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
    // The customer has to buy `x` units to get the discount on `y` units. The promotion doesn't apply if one of these
    // numbers is missing, or if the customer buys too few units.
    if (!promotion || !(x > 0) || !(y > 0) || xLine.quantity < x) return [];

    const eligible =
      knownEligible ?? this.sortLineItemsByListPrice(this.getQualifiedLineItems(lines, promotion));
    const ownUnits = this.doesXExistInY(promotion, xLine.variantId, xLine.categoryIds)
      ? this.getApplicableXQuantityForPromotion(xLine.quantity, x, y)
      : 0;
    const ownAllowance = this.countOwnCheaperUnits(xLine, eligible, x, y);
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
      // Exclude this line from further promotions, because it now has a discount. The exception is a line with a
      // promotion of its own such as "buy 2, get 1 free": its full-price units can still count as bought units for that
      // promotion.
      if (!line.promotion || line.promotion.type === PromotionTypeConstant.Simple) {
        applied.add(line.lineItemId);
      }

      this.recordInGroups(take, line, xLine, promotion, y, promotionGroups, cursor);
    }
    return newPromotions;
  }

  /**
   * Returns a line together with its promotion and the number of units that get the discount. By default, all units get
   * the line's own promotion. Pass a `promotion` if it belongs to another line, for example if a juice in the cart
   * makes this cookie cheaper.
   */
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

  /**
   * Chooses the units that count as bought when the promotion is applied once: 2 units for "buy 2, get 1 free". If
   * `line` combines several cart lines, the most expensive units are chosen first.
   */
  getXLineItemQuantities(line: PromotionLineItem): LineItemQuantity[] {
    return takeUnits(line, line.promotion?.quantity ?? 0, 'dearestFirst');
  }

  /**
   * Chooses the units that a promotion such as "buy X, get Y" makes cheaper: the Y units. If `line` combines several
   * cart lines, the cheapest units are chosen first.
   */
  getYLineItemQuantities(line: PromotionLineItem, quantity: number): LineItemQuantity[] {
    return takeUnits(line, quantity, 'cheapestFirst');
  }

  /**
   * Adds up the quantities of each line. The result has one entry for each line, in the order in which the lines first
   * appear.
   */
  groupLineItemQuantities(entries: readonly LineItemQuantity[]): LineItemQuantity[] {
    const byLine = new Map<number, LineItemQuantity>();
    for (const entry of entries) {
      const earlier = byLine.get(entry.lineItemId);
      if (earlier) earlier.quantity += entry.quantity;
      else byLine.set(entry.lineItemId, { ...entry });
    }
    return [...byLine.values()];
  }

  /** In a "buy X, get Y" promotion, whether the bought product X is also one of the discounted products Y. */
  doesXExistInY({ y }: Promotion, variantId: number, categoryIds: readonly number[]): boolean {
    if (!y) return false;
    if (y.isAll) return true;
    const ownIds = y.itemType === PromotionItemTypeConstant.Variant ? [variantId] : categoryIds;
    return ownIds.some((id) => y.itemIds.includes(id));
  }

  /**
   * Returns how many units of a line are discounted in a promotion such as "buy 1, get a discount on 2 more", if the
   * promotion applies to this line alone. With x = 1 and y = 2, the customer pays the full price for units 1, 4 and 7
   * of 8, so the other 5 are discounted.
   */
  getApplicableXQuantityForPromotion(quantity: number, x: number, y: number): number {
    const block = calc.add(x, y);
    const rest = quantity % block;
    const fromFullBlocks = calc.multiply(calc.divide(calc.subtract(quantity, rest), block), y);
    return rest > x ? fromFullBlocks + calc.subtract(rest, x) : fromFullBlocks;
  }

  /**
   * Returns how many units get the discount if `quantity` units are bought at the full price: y units for every x
   * units.
   */
  getApplicableYQuantityForPromotion(quantity: number, x: number, y: number): number {
    return quantity < x ? 0 : calc.multiply(y, Math.floor(calc.divide(quantity, x)));
  }

  /**
   * Returns whether a conditional promotion, such as "buy 2, get 1 free", saves the customer more than the line's own
   * simple promotion, such as 10 % off. The conditional promotion applies to `quantity` units, the simple one to all
   * units of the line.
   */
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
    return isFixedAmount(discountType)
      ? calc.multiply(amount, quantity)
      : calc.multiply(quantity, calc.multiply(price, calc.divide(amount, 100)));
  }

  sortLineItemsByListPrice(lines: readonly PromotionLineItem[]): PromotionLineItem[] {
    return [...lines].sort((a, b) => a.price - b.price);
  }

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

  /**
   * Returns how many units of a line are discounted because the customer bought other units, such as the free cap in
   * "buy 2 shirts, get 1 cap free".
   */
  getYPromotionQuantity(lineItemId: number, groups: readonly PromotionGroup[]): number {
    return sumOfUnits(
      lineItemId,
      groups.flatMap((group) => group.yLineItemQuantities),
    );
  }

  /** Returns how many units of a line were bought at the full price to get a discount on other units. */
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
   * Returns how many units of `xLine` are discounted by its own promotion. Known error: free units also count as
   * bought, so the customer can get too many units free. For example, with "buy 2, get 1 free", a customer can get 3 of
   * 7 units free instead of 2.
   */
  private countOwnCheaperUnits(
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

  /**
   * Adds discounted units to promotion groups. Each group stands for one use of the promotion, such as one "buy 2, get
   * 1 free", so several groups may be needed.
   */
  private recordInGroups(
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

      // For a product sold by weight, `rest` can be less than one unit, such as 0.5 kg. `Math.ceil` would round 0.5 kg
      // up to 1 kg, so `part` is also limited to `rest`.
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

/**
 * The cart lines that share a promotion, with one entry in `shares` for each line. The promotion uses all units of the
 * first line before it uses units of the next one.
 */
interface ShareQueue {
  readonly shares: readonly LineItemQuantity[];
  /** The index of the first cart line in `shares` with units that no promotion has used yet. */
  next: number;
}

type ShareOrder = 'dearestFirst' | 'cheapestFirst';

/**
 * Caches two sorted lists of the cart lines that share a promotion: one with the cheapest line first, and one with the
 * most expensive line first. Sorting the lines each time that the promotion is applied would be slow in a long cart.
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

/**
 * Takes `quantity` units from the cart lines and returns how many come from each. `line` can stand for several cart
 * lines, for example two with the same product. If they don't have enough units, the total is less than `quantity`.
 */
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
