import { PrecisionMath } from '../../../core/money/precision-math';
import { isNewer } from '../../reborn-invoice';
import type { SoldInvoice } from '../refund/sold-invoice';
import {
  type InvoiceProducts,
  type ProductGroup,
  type ProductLine,
  productsOfInvoice,
  productsOfOlderInvoice,
} from './invoice-products';
import type { GroupUnits, ReturnLine, ReturnPromotionGroup } from './return-line';

/**
 * The products of a sale, as the return page lists them: single products, and groups of products from promotions such
 * as "buy two, get one free". A group can only be returned as a whole.
 */
export interface ReturnableProducts {
  readonly lines: readonly ReturnLine[];
  readonly promotionGroups: readonly ReturnPromotionGroup[];
}

export function returnableProducts(sold: SoldInvoice): ReturnableProducts {
  const [sale, returns] = isNewer(sold)
    ? [
        productsOfInvoice(sold.sellInvoice),
        sold.returnInvoices.map((invoice) => productsOfInvoice(invoice, true)),
      ]
    : [
        productsOfOlderInvoice(sold.sale),
        sold.returns.map((invoice) => productsOfOlderInvoice(invoice, true)),
      ];
  const lines = buildReturnLines(sale, returns);
  return { lines, promotionGroups: buildReturnPromotionGroups(sale, returns, lines) };
}

export function buildReturnLines(sale: InvoiceProducts, returns: readonly InvoiceProducts[]): ReturnLine[] {
  const rests = sale.lines.map((line) => new RemainingUnits(line, unitsIn(sale.groups, line)));
  for (const { lines, groups } of returns) {
    const back = lines.map((line) => new RemainingUnits(line, 0));
    const returnedGroups = sale.groups.filter(({ id }) => groups.some((group) => group.id === id));
    for (const rest of rests) {
      let missing = unitsIn(returnedGroups, rest.line);
      for (const other of similarLines(rest, back)) {
        const count = Math.min(missing, other.outsideGroups);
        missing = PrecisionMath.subtract(missing, count);
        other.outsideGroups = PrecisionMath.subtract(other.outsideGroups, count);
        rest.takeTracks(other, count);
      }
    }
    for (const other of back) {
      for (const rest of similarLines(other, rests)) {
        const count = Math.min(rest.outsideGroups, other.outsideGroups);
        rest.outsideGroups = PrecisionMath.subtract(rest.outsideGroups, count);
        other.outsideGroups = PrecisionMath.subtract(other.outsideGroups, count);
        rest.takeTracks(other, count);
      }
    }
  }
  return rests.map(toReturnLine);
}

/**
 * Counts the units of one invoice line while the app works out how many can still be returned. For this, the app
 * matches each returned unit with a sold unit: if three shirts were sold and one was returned, two are left. There is
 * one such object for each line of the sale, and one for each line of an earlier return.
 */
class RemainingUnits {
  /**
   * The number of units on this line that still have to be matched, not counting units sold in a promotion (a group).
   * The app matches each returned unit with a sold unit. For example, if 3 bottles were sold and 1 was returned, 2 sold
   * bottles are left without a match, and the customer can still return them. On the line of the earlier return, 0 are
   * left.
   */
  outsideGroups: number;
  readonly tracks: Map<string, number>;

  constructor(
    readonly line: ProductLine,
    readonly unitsInGroups: number,
  ) {
    this.outsideGroups = Math.max(0, PrecisionMath.subtract(line.quantity, unitsInGroups));
    this.tracks = new Map(line.tracks.map(({ trackNo, quantity }) => [trackNo, quantity]));
  }

  takeTracks(other: RemainingUnits, units: number): void {
    let missing = units * this.line.tracksPerUnit;
    for (const [trackNo, quantity] of other.tracks) {
      const own = this.tracks.get(trackNo) ?? 0;
      const count = Math.min(own, quantity, missing);
      missing = PrecisionMath.subtract(missing, count);
      if (count <= 0) continue;
      this.tracks.set(trackNo, PrecisionMath.subtract(own, count));
      other.tracks.set(trackNo, PrecisionMath.subtract(quantity, count));
    }
  }
}

/**
 * Returns the lines from `others` that have the same product as `line`, with the best match first. A sale can have
 * several lines with the same product, and a return doesn't always say which of them was returned. A shared serial
 * number or batch is the best clue, followed by the same extras, a similar price and the same position.
 */
function similarLines({ line }: RemainingUnits, others: readonly RemainingUnits[]): RemainingUnits[] {
  const difference = (other: ProductLine) =>
    (sharesTracks(line, other) ? 0 : 1e12) +
    (hasSameExtras(line, other) ? 0 : 1e9) +
    Math.round(Math.abs(line.price - other.price) * 100) +
    (line.positionInSale === other.positionInSale ? 0 : 0.5);
  return others
    .filter((other) => other.line.sku === line.sku)
    .toSorted((a, b) => difference(a.line) - difference(b.line));
}

function sharesTracks({ tracks }: ProductLine, { tracks: others }: ProductLine): boolean {
  return tracks.some(({ trackNo }) => others.some((other) => other.trackNo === trackNo));
}

function hasSameExtras({ extras }: ProductLine, { extras: others }: ProductLine): boolean {
  const isSame = (a: ProductLine['extras'][number], b: ProductLine['extras'][number]) =>
    a.name === b.name && Math.abs(a.quantity - b.quantity) < 0.001 && Math.abs(a.price - b.price) < 0.01;
  return (
    extras.length === others.length && extras.every((extra) => others.some((other) => isSame(extra, other)))
  );
}

function toReturnLine({ line, unitsInGroups, outsideGroups, tracks }: RemainingUnits): ReturnLine {
  const { quantity, ...facts } = line;
  const soldQuantity = Math.max(0, PrecisionMath.subtract(quantity, unitsInGroups));
  return {
    ...facts,
    soldQuantity,
    maxToReturn: outsideGroups,
    returned: outsideGroups <= 0,
    hide: unitsInGroups > 0 && soldQuantity <= 0,
    tracks: [...tracks].map(([trackNo, maxToReturn]) => ({
      trackNo,
      maxToReturn,
      returned: maxToReturn <= 0,
    })),
  };
}

function buildReturnPromotionGroups(
  { groups }: InvoiceProducts,
  returns: readonly InvoiceProducts[],
  lines: readonly ReturnLine[],
): ReturnPromotionGroup[] {
  const named = (units: ProductGroup['x']): GroupUnits[] =>
    units.flatMap(({ sno, quantity }) => {
      const line = lines.find((candidate) => candidate.sno === sno);
      return line && quantity > 0 ? [{ line, quantity }] : [];
    });
  return groups.map(({ id, x, y }) => ({
    id,
    returned: returns.some((earlier) => earlier.groups.some((group) => group.id === id)),
    isDigital: named([...x, ...y]).some(({ line }) => line.isDigital),
    xVariants: named(x),
    yVariants: named(y),
  }));
}

function unitsIn(groups: readonly ProductGroup[], { sno }: ProductLine): number {
  return groups
    .flatMap(({ x, y }) => [...x, ...y])
    .reduce((sum, units) => (units.sno === sno ? sum + units.quantity : sum), 0);
}
