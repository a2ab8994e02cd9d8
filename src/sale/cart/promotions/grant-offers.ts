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

/** A line of the cart as offers see it. Amounts are with tax: what the customer pays. */
export interface OfferedLine {
  readonly position: number;
  readonly variantId: number;
  readonly categoryIds: readonly number[];
  readonly promotion?: Promotion | null;
  readonly units: number;
  /** in pieces, which don’t add up with kilograms */
  readonly isCounted: boolean;
  readonly price: number;
  /** what a promotion takes off one unit */
  readonly reductionBy: (promotion: Promotion) => number;
  /** what comes off the whole line without any of these offers */
  readonly ownReduction: number;
}

/** What becomes cheaper because of other goods. */
export interface GrantedOffers {
  readonly gifts: ReadonlyMap<OfferedLine, Gift>;
  readonly groups: readonly PromotionGroup[];
}

/** Units of a line that become cheaper. */
interface Gift {
  readonly offer: Offer;
  readonly units: number;
}

/** Buy x, get y cheaper. */
type Offer = Promotion & { readonly y: PromotionYSide };

/** What counts as bought for an offer, and what it may make cheaper: the dearest first. */
interface Claim {
  readonly offer: Offer;
  readonly bought: readonly OfferedLine[];
  readonly gifts: readonly OfferedLine[];
  /** Bought goods may be gifts themselves: then nothing dearer than them is one. */
  readonly isWithinItself: boolean;
}

interface TakenUnits {
  readonly line: OfferedLine;
  readonly units: number;
}

/**
 * Grants the offers "buy x, get y cheaper", whatever the order of the lines. A unit takes part in one of them,
 * and the gifts of a line are all of one. The dearest goods go in first: of "buy 2, get 1 free" every third
 * piece is free, and no article adds more than its own price.
 */
export function grantOffers(lines: readonly OfferedLine[]): GrantedOffers {
  const dearestFirst = lines.toSorted(
    (a, b) => b.price - a.price || a.variantId - b.variantId || a.units - b.units,
  );
  const counted = dearestFirst.filter(({ isCounted }) => isCounted);
  const weighed = dearestFirst.filter(({ isCounted }) => !isCounted);
  const claims = [counted, ...weighed.map((line) => [line])].flatMap(claimsOn);
  return ordersOf(claims)
    .map((order) => handOut(order))
    .reduce((best, other) => (savingOf(other) > savingOf(best) ? other : best));
}

function claimsOn(lines: readonly OfferedLine[]): readonly Claim[] {
  const carried = lines.flatMap(({ promotion }) => (isOffer(promotion) ? promotion : []));
  const offers = new Map(carried.map((offer) => [offer.id, offer]));
  return [...offers.values()].flatMap((offer) => {
    const isGift = giftTest(offer);
    const gifts = lines.filter(isGift);
    const withoutOther = gifts.filter(({ promotion }) => !promotion || promotion.id === offer.id);
    return countedTogether(offer, lines)
      .filter((bought) => unitsOf(bought) >= offer.quantity)
      .map((bought) => {
        const isWithinItself = bought.some(isGift);
        return { offer, bought, gifts: isWithinItself ? withoutOther : gifts, isWithinItself };
      });
  });
}

/** An offer on categories or on everything counts its goods together, one on products each by itself. */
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

/** Of offers that want the same goods, each goes first once: what takes most off counts. */
function ordersOf(claims: readonly Claim[]): readonly (readonly Claim[])[] {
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

/** One offer after the other, each as often as its goods allow. `declined`: lines that are better off without. */
function handOut(claims: readonly Claim[], declined: ReadonlySet<OfferedLine> = new Set()): GrantedOffers {
  const rest = new Rest();
  const gifts = new Map<OfferedLine, Gift>();
  const groups: PromotionGroup[] = [];
  for (const claim of claims) {
    const { offer } = claim;
    const open = claim.gifts.filter(
      (line) => !declined.has(line) && (gifts.get(line)?.offer.id ?? offer.id) === offer.id,
    );
    for (let deal = rest.deal(claim, open); deal; deal = rest.deal(claim, open)) {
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
    line.ownReduction > reductionOf(line, gift) ? line : [],
  );
  return losing.length > 0 ? handOut(claims, new Set([...declined, ...losing])) : { gifts, groups };
}

/** Units that take part in no offer yet. */
class Rest {
  private readonly left = new Map<OfferedLine, number>();

  /** What an offer takes once more; nothing when there isn’t enough for it. */
  deal({ offer, bought, isWithinItself }: Claim, gifts: readonly OfferedLine[]) {
    const x = this.take(bought, offer.quantity);
    if (unitsOf(x) === offer.quantity) {
      const limit = isWithinItself ? Math.min(...x.map(({ line }) => line.price)) : Infinity;
      const allowed = gifts.filter(({ price }) => price <= limit);
      const y = this.take(allowed, offer.y.quantity);
      if (y.length > 0) return { x, y };
    }
    for (const { line, units } of x) this.left.set(line, add(this.left.get(line), units));
    return undefined;
  }

  /** Up to so many, of the first lines first. */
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

/** What the offers take off beyond what comes off anyway. */
function savingOf({ gifts }: GrantedOffers): number {
  return [...gifts].reduce(
    (sum, [line, gift]) => add(sum, subtract(reductionOf(line, gift), line.ownReduction)),
    0,
  );
}

function reductionOf(line: OfferedLine, { offer, units }: Gift): number {
  return multiply(line.reductionBy(offer), units);
}

function isOffer(promotion: Promotion | null | undefined): promotion is Offer {
  return (
    promotion?.type === PromotionTypeConstant.Conditional &&
    promotion.quantity > 0 &&
    (promotion.y?.quantity ?? 0) > 0
  );
}
