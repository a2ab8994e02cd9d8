import { PrecisionMath } from '../../core/money/precision-math';
import { isNewer } from '../reborn-invoice';
import type { ReturnableProducts } from './lines/build-return-lines';
import type { GroupUnits, ReturnLine, ReturnPromotionGroup } from './lines/return-line';
import { refundOf, type Refund } from './refund/refund';
import type { ReturnedUnits } from './refund/returned-units';
import type { SoldInvoice } from './refund/sold-invoice';
import { chosenLine, type ReturnChoice, unitsOutsideGroups, unitsInGroups } from './return-choice';

export interface RowAmounts {
  /**
   * The refund that each row of the return page shows. The keys are the IDs of the lines on the invoice. A row that the
   * cashier hasn't chosen shows what the customer would get for the quantity in the row.
   */
  readonly lines: ReadonlyMap<number, number>;
  /**
   * The price of one unit with tax, including its extras. The keys are the IDs of the lines on the invoice. Lines
   * without extras are left out, because the return page doesn't show a unit price for them.
   */
  readonly units: ReadonlyMap<number, number>;
  readonly groups: ReadonlyMap<number | string, GroupAmount>;
}

export interface GroupAmount {
  readonly total: number;
  /**
   * The refund for each product in the promotion: first for the products at the normal price, then for the products
   * that the promotion made cheaper.
   */
  readonly parts: readonly number[];
}

export function rowAmounts(
  sold: SoldInvoice,
  products: ReturnableProducts,
  choice: ReturnChoice,
  refund: Refund,
): RowAmounts {
  const saleWithoutReturns = withoutReturns(sold);
  const { lines, promotionGroups } = products;
  const amountOfLine = (line: ReturnLine): number => {
    if (line.returned) return refundOf(saleWithoutReturns, [unitsOf(line, line.soldQuantity)]).total;
    // Leave out the units that are returned as part of a promotion (`inGroups`), because their refund is shown in the
    // promotion's row, not in the product's row.
    const inGroups = unitsInGroups(products, choice, line);
    const { quantity, tracks } = chosenLine(choice, line);
    const isPicked = line.tracks.length > 0 && (inGroups > 0 || tracks.length > 0);
    const alone = isPicked ? unitsOutsideGroups(line, choice, inGroups) : quantity;
    const chosen = inGroups > 0 ? undefined : refund.lines.get(line.id);
    return chosen ?? refundOf(sold, [unitsOf(line, alone)]).total;
  };
  return {
    lines: new Map(lines.map((line) => [line.id, amountOfLine(line)])),
    units: new Map(
      lines
        .filter(({ extras }) => extras.length > 0)
        .map((line) => [line.id, refundOf(saleWithoutReturns, [unitsOf(line, 1)]).total]),
    ),
    groups: new Map(promotionGroups.map((group) => [group.id, amountOfGroup(saleWithoutReturns, group)])),
  };
}

function amountOfGroup(asSold: SoldInvoice, group: ReturnPromotionGroup): GroupAmount {
  const { total } = refundOf(asSold, unitsOfGroup(group));
  const ordinary = group.xVariants.map(({ line, quantity }) => unitsOf(line, quantity));
  const cheaper = group.yVariants.map(({ line, quantity }) => unitsOf(line, 0, quantity));
  const others = [...ordinary, ...cheaper].slice(0, -1).map((units) => refundOf(asSold, [units]).total);
  // Calculate the last amount from the total. If it were rounded separately, the amounts might not add up to the total.
  return { total, parts: [...others, others.reduce(PrecisionMath.subtract, total)] };
}

/**
 * Removes the earlier returns from the sale, so that `refundOf` calculates the full amount that the customer paid for
 * the units. Otherwise, `refundOf` would limit the result to what is still left to refund, which can be 0.
 */
function withoutReturns(sold: SoldInvoice): SoldInvoice {
  return isNewer(sold) ? { ...sold, returnInvoices: [] } : { ...sold, returns: [] };
}

function unitsOf(line: ReturnLine, quantity: number, promotionQuantity = 0): ReturnedUnits {
  // Any serial numbers or batches will do here, because they don't change the refund. But `refundOf` requires enough of
  // them for the returned quantity, so take the first ones.
  const tracks = line.tracks.map(({ trackNo }) => ({
    trackNo,
    quantity: line.trackType === 'serial' ? 1 : (quantity + promotionQuantity) * line.tracksPerUnit,
  }));
  const count = line.trackType === 'serial' ? (quantity + promotionQuantity) * line.tracksPerUnit : 1;
  return { lineId: line.id, quantity, promotionQuantity, tracks: tracks.slice(0, count) };
}

function unitsOfGroup({ xVariants, yVariants }: ReturnPromotionGroup): ReturnedUnits[] {
  const countOf = (line: ReturnLine, entries: readonly GroupUnits[]) =>
    entries.reduce((sum, entry) => (entry.line.id === line.id ? sum + entry.quantity : sum), 0);
  const lines = new Map([...xVariants, ...yVariants].map(({ line }) => [line.id, line]));
  return [...lines.values()].map((line) => unitsOf(line, countOf(line, xVariants), countOf(line, yVariants)));
}
