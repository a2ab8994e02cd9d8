import { PrecisionMath } from '../../../core/money/precision-math';
import { isNewer } from '../../reborn-invoice';
import type { SoldInvoice } from '../refund/sold-invoice';
import { type Goods, type GoodsGroup, type GoodsLine, goodsOfInvoice, goodsOfOlderInvoice } from './goods';
import type { GroupUnits, ReturnLine, ReturnPromotionGroup } from './return-line';

/** The products of a sale that can still be returned, alone or as a promotion group. */
export interface ReturnableGoods {
  readonly lines: readonly ReturnLine[];
  readonly promotionGroups: readonly ReturnPromotionGroup[];
}

export function returnableGoods(sold: SoldInvoice): ReturnableGoods {
  const [sale, returns] = isNewer(sold)
    ? [goodsOfInvoice(sold.sellInvoice), sold.returnInvoices.map((invoice) => goodsOfInvoice(invoice, true))]
    : [goodsOfOlderInvoice(sold.sale), sold.returns.map((invoice) => goodsOfOlderInvoice(invoice, true))];
  const lines = buildReturnLines(sale, returns);
  return { lines, promotionGroups: buildReturnPromotionGroups(sale, returns, lines) };
}

export function buildReturnLines(sale: Goods, returns: readonly Goods[]): ReturnLine[] {
  const rests = sale.lines.map((line) => new Rest(line, unitsIn(sale.groups, line)));
  for (const { lines, groups } of returns) {
    const back = lines.map((line) => new Rest(line, 0));
    const returnedGroups = sale.groups.filter(({ id }) => groups.some((group) => group.id === id));
    for (const rest of rests) {
      let missing = unitsIn(returnedGroups, rest.line);
      for (const other of sameGoods(rest, back)) {
        const count = Math.min(missing, other.alone);
        missing = PrecisionMath.subtract(missing, count);
        other.alone = PrecisionMath.subtract(other.alone, count);
        rest.takeTracks(other, count);
      }
    }
    for (const other of back) {
      for (const rest of sameGoods(other, rests)) {
        const count = Math.min(rest.alone, other.alone);
        rest.alone = PrecisionMath.subtract(rest.alone, count);
        other.alone = PrecisionMath.subtract(other.alone, count);
        rest.takeTracks(other, count);
      }
    }
  }
  return rests.map(toReturnLine);
}

/** Counts what is left of one line while the units of earlier returns are subtracted from it. */
class Rest {
  /** The units that are left outside of promotion groups. */
  alone: number;
  readonly tracks: Map<string, number>;

  constructor(
    readonly line: GoodsLine,
    readonly inGroups: number,
  ) {
    this.alone = Math.max(0, PrecisionMath.subtract(line.quantity, inGroups));
    this.tracks = new Map(line.tracks.map(({ trackNo, quantity }) => [trackNo, quantity]));
  }

  takeTracks(other: Rest, units: number): void {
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
 * Sorts the lines with the same product by their similarity to `line`, to find out which sold line was returned. The
 * same serial numbers or batches count most, then the same extras, the price and the position. For example, if a burger
 * was ordered twice, its two lines differ only in their position.
 */
function sameGoods({ line }: Rest, others: readonly Rest[]): Rest[] {
  const difference = (other: GoodsLine) =>
    (sharesTracks(line, other) ? 0 : 1e12) +
    (hasSameExtras(line, other) ? 0 : 1e9) +
    Math.round(Math.abs(line.price - other.price) * 100) +
    (line.place === other.place ? 0 : 0.5);
  return others
    .filter((other) => other.line.sku === line.sku)
    .toSorted((a, b) => difference(a.line) - difference(b.line));
}

function sharesTracks({ tracks }: GoodsLine, { tracks: others }: GoodsLine): boolean {
  return tracks.some(({ trackNo }) => others.some((other) => other.trackNo === trackNo));
}

function hasSameExtras({ extras }: GoodsLine, { extras: others }: GoodsLine): boolean {
  const isSame = (a: GoodsLine['extras'][number], b: GoodsLine['extras'][number]) =>
    a.name === b.name && Math.abs(a.quantity - b.quantity) < 0.001 && Math.abs(a.price - b.price) < 0.01;
  return (
    extras.length === others.length && extras.every((extra) => others.some((other) => isSame(extra, other)))
  );
}

function toReturnLine({ line, inGroups, alone, tracks }: Rest): ReturnLine {
  const { quantity, ...facts } = line;
  const soldQuantity = Math.max(0, PrecisionMath.subtract(quantity, inGroups));
  return {
    ...facts,
    soldQuantity,
    maxToReturn: alone,
    returned: alone <= 0,
    hide: inGroups > 0 && soldQuantity <= 0,
    tracks: [...tracks].map(([trackNo, maxToReturn]) => ({
      trackNo,
      maxToReturn,
      returned: maxToReturn <= 0,
    })),
  };
}

function buildReturnPromotionGroups(
  { groups }: Goods,
  returns: readonly Goods[],
  lines: readonly ReturnLine[],
): ReturnPromotionGroup[] {
  const named = (units: GoodsGroup['x']): GroupUnits[] =>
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

function unitsIn(groups: readonly GoodsGroup[], { sno }: GoodsLine): number {
  return groups
    .flatMap(({ x, y }) => [...x, ...y])
    .reduce((sum, units) => (units.sno === sno ? sum + units.quantity : sum), 0);
}
