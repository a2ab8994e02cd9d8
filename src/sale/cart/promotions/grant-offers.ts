import {
  PromotionItemTypeConstant,
  PromotionTypeConstant,
} from '../../../calc/pos-core/enums/offline-pos-enums';
import type {
  LineItemQuantity,
  Promotion,
  PromotionGroup,
  PromotionYSide,
} from '../../../calc/pos-core/promotion/promotion-types';
import { PrecisionMath } from '../../../core/money/precision-math';

const { add, subtract, multiply } = PrecisionMath;

/**
 * The data of a cart line that is needed to apply offers such as "buy 2, get the third at half price". All amounts
 * include tax.
 */
export interface OfferedLine {
  readonly position: number;
  readonly variantId: number;
  readonly categoryIds: readonly number[];
  readonly promotion?: Promotion | null;
  readonly units: number;
  /**
   * Whether the product is sold by the piece and not by weight. For an offer such as "buy 3, get 1 free", the customer
   * can buy 3 pieces or 3 kg, but not 2 pieces and 1 kg.
   */
  readonly isCounted: boolean;
  readonly price: number;
  /** Returns the amount that a promotion takes off one unit. */
  readonly reductionFor: (promotion: Promotion) => number;
  /**
   * What the customer saves on the whole line if the line gets no "buy x, get y cheaper" offer. This saving comes from
   * the line's own discount or from a promotion of another kind.
   */
  readonly reductionWithoutOffers: number;
}

/**
 * The result of applying the "buy x, get y cheaper" offers to the cart. `gifts` contains the units that are discounted
 * or free. `groups` says which bought units earned each discount, such as the two bought units in "buy two, get one
 * free".
 */
export interface GrantedOffers {
  readonly gifts: ReadonlyMap<OfferedLine, Gift>;
  readonly groups: readonly PromotionGroup[];
}

/** The units of one line that become cheaper, and the offer that makes them cheaper. */
interface Gift {
  readonly offer: Offer;
  readonly units: number;
}

/** A promotion of the kind "buy x, get y cheaper". */
type Offer = Promotion & { readonly y: PromotionYSide };

/**
 * An offer of the kind "buy x, get y cheaper", and the cart lines that can take part in it. `bought` has the lines with
 * the products that the customer has to buy (x). `gifts` has the lines with the products that can become cheaper (y).
 * Both lists begin with the most expensive line.
 */
interface Claim {
  readonly offer: Offer;
  readonly bought: readonly OfferedLine[];
  readonly gifts: readonly OfferedLine[];
  /**
   * Whether some lines are in both `bought` and `gifts`. For example, if the offer is "buy 2 shirts, get 1 shirt free",
   * each shirt can be a bought shirt or the free shirt. The free shirt must then not cost more than the cheapest bought
   * shirt.
   */
  readonly canGiftBoughtUnits: boolean;
}

interface TakenUnits {
  readonly line: OfferedLine;
  readonly units: number;
}

/**
 * Decides which units become cheaper because of offers of the kind "buy x, get y cheaper". These units are called
 * gifts. Each unit takes part in only one offer, and all gifts on a line belong to the same offer. The order of the
 * lines makes no difference.
 *
 * Offers use the most expensive units first. For example, a customer buys three shirts for 10 SAR each and socks for
 * 1 SAR, and the offer is "buy 2, get 1 free". The customer then pays for two shirts and the socks, and the third shirt
 * is free. If the cheapest unit were free instead, the customer would only get the socks free.
 */
export function grantOffers(lines: readonly OfferedLine[]): GrantedOffers {
  const dearestFirst = lines.toSorted(
    (a, b) => b.price - a.price || a.variantId - b.variantId || a.units - b.units,
  );
  const counted = dearestFirst.filter(({ isCounted }) => isCounted);
  const weighed = dearestFirst.filter(({ isCounted }) => !isCounted);
  const claims = [counted, ...weighed.map((line) => [line])].flatMap(findClaims);
  return possibleOrders(claims)
    .map((order) => grantInOrder(order))
    .reduce((best, other) => (savingOf(other) > savingOf(best) ? other : best));
}

function findClaims(lines: readonly OfferedLine[]): readonly Claim[] {
  const carried = lines.flatMap(({ promotion }) => (isOffer(promotion) ? promotion : []));
  const offers = new Map(carried.map((offer) => [offer.id, offer]));
  return [...offers.values()].flatMap((offer) => {
    const isGift = giftTest(offer);
    const gifts = lines.filter(isGift);
    const withoutOther = gifts.filter(({ promotion }) => !promotion || promotion.id === offer.id);
    return countedTogether(offer, lines)
      .filter((bought) => unitsOf(bought) >= offer.quantity)
      .map((bought) => {
        const canGiftBoughtUnits = bought.some(isGift);
        return { offer, bought, gifts: canGiftBoughtUnits ? withoutOther : gifts, canGiftBoughtUnits };
      });
  });
}

/**
 * Groups the lines whose units count together for an offer such as "buy 3, get 1 free". If the offer is for categories
 * or for all products, the customer can buy 3 different products, so all lines are one group. If the offer is for
 * certain products, the customer has to buy 3 units of the same product, so each product has its own group.
 */
function countedTogether(
  { id, itemType, isAll }: Offer,
  lines: readonly OfferedLine[],
): readonly (readonly OfferedLine[])[] {
  const carriers = lines.filter(({ promotion }) => promotion?.id === id);
  return isAll || itemType === PromotionItemTypeConstant.Category
    ? [carriers]
    : [...Map.groupBy(carriers, ({ variantId }) => variantId).values()];
}

function giftTest({ y: { isAll, itemType, itemIds } }: Offer): (line: OfferedLine) => boolean {
  if (isAll) return () => true;
  return itemType === PromotionItemTypeConstant.Category
    ? ({ categoryIds }) => categoryIds.some((id) => itemIds.includes(id))
    : ({ variantId }) => itemIds.includes(variantId);
}

/**
 * Returns the sequences in which the caller should try to apply the offers. The caller keeps the sequence that saves
 * the customer the most. If several offers need the same cart lines, the first offer uses up the units. So there is one
 * sequence for each of these offers, starting with that offer.
 */
function possibleOrders(claims: readonly Claim[]): readonly (readonly Claim[])[] {
  const wantedBy = new Map<OfferedLine, number>();
  const rivals = new Set<number>();
  for (const { offer, bought, gifts } of claims) {
    for (const line of [...bought, ...gifts]) {
      const other = wantedBy.get(line) ?? offer.id;
      if (other !== offer.id) rivals.add(other).add(offer.id);
      wantedBy.set(line, offer.id);
    }
  }
  if (rivals.size === 0) return [claims];
  return [...rivals].map((id) =>
    claims.toSorted((a, b) => Number(b.offer.id === id) - Number(a.offer.id === id)),
  );
}

/**
 * Grants the offers one after the other. Each offer is granted repeatedly until too few units are left for it. The
 * lines in `declined` get no offer, because their other discounts take more off.
 */
function grantInOrder(
  claims: readonly Claim[],
  declined: ReadonlySet<OfferedLine> = new Set(),
): GrantedOffers {
  const rest = new RemainingUnits();
  const gifts = new Map<OfferedLine, Gift>();
  const groups: PromotionGroup[] = [];
  for (const claim of claims) {
    const { offer } = claim;
    const open = claim.gifts.filter(
      (line) => !declined.has(line) && (gifts.get(line)?.offer.id ?? offer.id) === offer.id,
    );
    for (let deal = rest.takeUnitsForOffer(claim, open); deal; deal = rest.takeUnitsForOffer(claim, open)) {
      for (const { line, units } of deal.y)
        gifts.set(line, { offer, units: add(gifts.get(line)?.units, units) });
      groups.push({
        id: groups.length,
        promotionId: offer.id,
        xLineItemQuantities: deal.x.map(toQuantity),
        yLineItemQuantities: deal.y.map(toQuantity),
      });
    }
  }
  const losing = [...gifts].flatMap(([line, gift]) =>
    line.reductionWithoutOffers > reductionOf(line, gift) ? line : [],
  );
  return losing.length > 0 ? grantInOrder(claims, new Set([...declined, ...losing])) : { gifts, groups };
}

/** Keeps track of the units that can still be used for an offer. */
class RemainingUnits {
  private readonly left = new Map<OfferedLine, number>();

  /**
   * Reserves the units for one use of an offer, such as one "buy 2, get 1 free", so that no other offer can use them.
   * In the result, `x` has the bought units and `y` has the units that become cheaper. Returns `undefined` if there
   * aren't enough units left.
   */
  takeUnitsForOffer({ offer, bought, canGiftBoughtUnits }: Claim, gifts: readonly OfferedLine[]) {
    const x = this.take(bought, offer.quantity);
    if (unitsOf(x) === offer.quantity) {
      const limit = canGiftBoughtUnits ? Math.min(...x.map(({ line }) => line.price)) : Infinity;
      const allowed = gifts.filter(({ price }) => price <= limit);
      const y = this.take(allowed, offer.y.quantity);
      if (y.length > 0) return { x, y };
    }
    for (const { line, units } of x) this.left.set(line, add(this.left.get(line), units));
    return undefined;
  }

  /** Reserves `count` units that no offer has used yet, or fewer if there aren't enough. Begins with the first line. */
  private take(lines: readonly OfferedLine[], count: number): readonly TakenUnits[] {
    const taken: TakenUnits[] = [];
    let missing = count;
    for (const line of lines) {
      if (missing <= 0) break;
      const left = this.left.get(line) ?? line.units;
      const units = Math.min(left, missing);
      if (units <= 0) continue;
      taken.push({ line, units });
      this.left.set(line, subtract(left, units));
      missing = subtract(missing, units);
    }
    return taken;
  }
}

function toQuantity({ line, units }: TakenUnits): LineItemQuantity {
  return { lineItemId: line.position, variantId: line.variantId, quantity: units };
}

function unitsOf(counted: readonly { readonly units: number }[]): number {
  return counted.reduce((sum, { units }) => add(sum, units), 0);
}

/** Returns how much more the customer saves with these offers than with the other discounts on the same lines. */
function savingOf({ gifts }: GrantedOffers): number {
  return [...gifts].reduce(
    (sum, [line, gift]) => add(sum, subtract(reductionOf(line, gift), line.reductionWithoutOffers)),
    0,
  );
}

function reductionOf(line: OfferedLine, { offer, units }: Gift): number {
  return multiply(line.reductionFor(offer), units);
}

function isOffer(promotion: Promotion | null | undefined): promotion is Offer {
  switch (promotion?.type) {
    case PromotionTypeConstant.Conditional:
      return promotion.quantity > 0 && (promotion.y?.quantity ?? 0) > 0;
    case PromotionTypeConstant.Simple:
    case undefined:
      return false;
  }
}
