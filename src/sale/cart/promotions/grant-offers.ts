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
 * The data of a cart line that is needed to grant offers of the kind "buy x, get y cheaper". All amounts include tax.
 */
export interface OfferedLine {
  readonly position: number;
  readonly variantId: number;
  readonly categoryIds: readonly number[];
  readonly promotion?: Promotion | null;
  readonly units: number;
  /** Whether the product is sold by the piece and not by weight. Offers never add up pieces and kilograms. */
  readonly isCounted: boolean;
  readonly price: number;
  /** Returns the amount that a promotion takes off one unit. */
  readonly reductionFor: (promotion: Promotion) => number;
  /** The amount that other discounts take off the whole line if it gets no "buy x, get y cheaper" offer. */
  readonly reductionWithoutOffers: number;
}

/**
 * The result of granting the offers: `gifts` has the units that become cheaper, and `groups` says which bought units
 * make them cheaper.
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
 * The lines that can take part in an offer "buy x, get y cheaper". `bought` has the lines for x, and `gifts` has the
 * lines for y.
 */
interface Claim {
  readonly offer: Offer;
  readonly bought: readonly OfferedLine[];
  readonly gifts: readonly OfferedLine[];
  /** Whether a bought product can also become cheaper, as in "buy 2 shirts, get 1 shirt free". */
  readonly canGiftBoughtUnits: boolean;
}

interface TakenUnits {
  readonly line: OfferedLine;
  readonly units: number;
}

/** Decides which units become cheaper through offers such as "buy 2, get 1 free". These units are called gifts. */
export function grantOffers(lines: readonly OfferedLine[]): GrantedOffers {
  // For "buy 2, get 1 free", begin with the most expensive units. With three shirts and socks, a shirt is free and not
  // the socks.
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
 * Groups the lines that count together for an offer. Different products only count together if the offer is for
 * categories or for all products.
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
 * Returns the sequences in which the offers can be granted. The sequence matters, because the first offer gets units
 * that other offers need, too.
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
 * Grants each offer as often as possible. The lines in `declined` get no offer, because their other discounts take more
 * off.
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
   * Reserves the bought units (`x`) and the cheaper units (`y`) for granting an offer once. Returns `undefined` if too
   * few units are left.
   */
  takeUnitsForOffer({ offer, bought, canGiftBoughtUnits }: Claim, gifts: readonly OfferedLine[]) {
    const x = this.take(bought, offer.quantity);
    if (unitsOf(x) === offer.quantity) {
      // In "buy 2 shirts, get 1 shirt free", the free shirt must not cost more than a bought shirt.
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
