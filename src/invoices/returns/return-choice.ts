import { PrecisionMath } from '../../core/money/precision-math';
import type { ReturnableProducts } from './lines/build-return-lines';
import type { GroupUnits, ReturnLine, ReturnPromotionGroup } from './lines/return-line';
import { type ReturnedTrack, type ReturnedUnits, splitTracks } from './refund/returned-units';

/**
 * What the cashier has chosen to return: single lines of the sale, and groups of products that were sold in one
 * promotion.
 */
export interface ReturnChoice {
  /** The units that the cashier has chosen to return, by line ID: how many, and which serial numbers. */
  readonly lines: ReadonlyMap<number, ChosenLine>;
  /**
   * The chosen groups of products that were sold together in a promotion, such as "buy two, get one free". The products
   * in a group can only be returned together.
   */
  readonly groupIds: ReadonlySet<number | string>;
}

export interface ChosenLine {
  readonly selected: boolean;
  readonly quantity: number;
  /**
   * The chosen serial numbers or batches. For products with serial numbers or batches, the returned quantity is
   * calculated from this list, and `quantity` is ignored.
   */
  readonly tracks: readonly ReturnedTrack[];
}

export const nothingChosen: ReturnChoice = { lines: new Map(), groupIds: new Set() };

export function chosenLine({ lines }: ReturnChoice, { id, maxToReturn }: ReturnLine): ChosenLine {
  return lines.get(id) ?? { selected: false, quantity: maxToReturn, tracks: [] };
}

export function changeLine(
  choice: ReturnChoice,
  line: ReturnLine,
  changes: Partial<ChosenLine>,
): ReturnChoice {
  const changed = { ...chosenLine(choice, line), ...changes };
  return { ...choice, lines: new Map(choice.lines).set(line.id, changed) };
}

/**
 * Sets how many pieces with this serial or batch number the customer returns. If `quantity` is 0, the serial or batch
 * number is removed from the return.
 */
export function chooseTrack(
  choice: ReturnChoice,
  line: ReturnLine,
  trackNo: string,
  quantity: number,
): ReturnChoice {
  const others = chosenLine(choice, line).tracks.filter((track) => track.trackNo !== trackNo);
  return changeLine(choice, line, { tracks: quantity > 0 ? [...others, { trackNo, quantity }] : others });
}

/**
 * Selects or deselects all products of a promotion, such as "buy two, get one free", for the return. If all remaining
 * units of a product are returned, also selects their serial numbers or batches. If only some of them are returned, the
 * cashier has to choose. Deselecting the products also removes their serial numbers and batches.
 */
export function chooseGroup(
  products: ReturnableProducts,
  choice: ReturnChoice,
  group: ReturnPromotionGroup,
  isChosen: boolean,
): ReturnChoice {
  const groupIds = new Set(choice.groupIds);
  if (isChosen) groupIds.add(group.id);
  else groupIds.delete(group.id);

  const after: ReturnChoice = { ...choice, groupIds };
  const own = groupUnits([group]);
  const needed = groupUnits(chosenGroups(products, after));
  return products.lines
    .filter((line) => line.tracks.length > 0 && unitsOf(line, own) > 0)
    .reduce((changed, line) => {
      const { tracks } = chosenLine(choice, line);
      const given = PrecisionMath.subtract(piecesIn(tracks), unitsOf(line, own) * line.tracksPerUnit);
      return changeLine(changed, line, {
        tracks: isChosen
          ? (unambiguousTracks(line, unitsOf(line, needed)) ?? tracks)
          : splitTracks(tracks, given)[0],
      });
    }, after);
}

/**
 * Chooses the serial numbers or batches for the returned units if only one choice is possible. For example, a customer
 * has bought three phones and has already returned one of them. If the customer now returns the other two, the result
 * is the serial numbers of these two phones. If the customer now returns only one, the result is `undefined`, and the
 * cashier has to choose the serial number.
 */
function unambiguousTracks(
  { tracks, tracksPerUnit }: ReturnLine,
  units: number,
): ReturnedTrack[] | undefined {
  const left = tracks
    .filter(({ returned }) => !returned)
    .map(({ trackNo, maxToReturn }) => ({ trackNo, quantity: maxToReturn }));
  return piecesIn(left) <= units * tracksPerUnit ? left : undefined;
}

/**
 * Returns the products for which the cashier still has to choose serial numbers or batches, for example if two phones
 * are returned, but only one serial number is chosen. This can only happen with products sold in a promotion, where the
 * promotion fixes the quantity. For all other products, the quantity is the number of chosen serial numbers, so none
 * can be missing.
 */
export function linesMissingTracks(
  products: ReturnableProducts,
  choice: ReturnChoice,
): readonly ReturnLine[] {
  const needed = groupUnits(chosenGroups(products, choice));
  return products.lines.filter(
    (line) =>
      line.tracks.length > 0 && unitsInTracks(line, chosenLine(choice, line).tracks) < unitsOf(line, needed),
  );
}

/**
 * Returns all units that the cashier has chosen to return, in the order of the sale. This includes products that were
 * sold together in a promotion.
 */
export function chosenUnits(products: ReturnableProducts, choice: ReturnChoice): ReturnedUnits[] {
  const groups = chosenGroups(products, choice);
  return products.lines.flatMap((line) => {
    const x = unitsOf(
      line,
      groups.flatMap(({ xVariants }) => xVariants),
    );
    const promotionQuantity = unitsOf(
      line,
      groups.flatMap(({ yVariants }) => yVariants),
    );
    const alone = unitsOutsideGroups(line, choice, x + promotionQuantity);
    const { tracks } = chosenLine(choice, line);
    const quantity = PrecisionMath.add(alone, x);
    return quantity + promotionQuantity > 0 ? [{ lineId: line.id, quantity, promotionQuantity, tracks }] : [];
  });
}

export function unitsInGroups(products: ReturnableProducts, choice: ReturnChoice, line: ReturnLine): number {
  return unitsOf(line, groupUnits(chosenGroups(products, choice)));
}

/**
 * Returns how many of the returned units were sold outside a promotion such as "buy two, get one free". On most lines,
 * this is `quantity`. On lines with serial numbers or batches, the cashier's choice also covers the units inside
 * promotions, so their number, `inGroups`, is subtracted.
 */
export function unitsOutsideGroups(line: ReturnLine, choice: ReturnChoice, inGroups: number): number {
  const { selected, quantity, tracks } = chosenLine(choice, line);
  if (line.tracks.length === 0) return selected ? quantity : 0;
  return Math.max(0, PrecisionMath.subtract(unitsInTracks(line, tracks), inGroups));
}

/**
 * Converts the chosen serial numbers or batches to a number of units. A pack is one unit, and it only counts if all its
 * pieces are chosen.
 */
export function unitsInTracks({ tracksPerUnit }: ReturnLine, tracks: readonly ReturnedTrack[]): number {
  const units = PrecisionMath.divide(piecesIn(tracks), tracksPerUnit);
  return tracksPerUnit === 1 ? units : Math.floor(units);
}

function piecesIn(tracks: readonly ReturnedTrack[]): number {
  return tracks.reduce((sum, { quantity }) => PrecisionMath.add(sum, quantity), 0);
}

/** Whether the cashier has chosen only some of the serial numbers in a pack. */
export function isPackBroken({ tracksPerUnit }: ReturnLine, { tracks }: ChosenLine): boolean {
  return tracksPerUnit !== 1 && piecesIn(tracks) % tracksPerUnit !== 0;
}

/**
 * Whether the chosen products can be returned. This is `false` if nothing is chosen, if more units are chosen than are
 * left, if only a part of a unit or pack is chosen, or if serial numbers or batches are missing.
 */
export function canBeReturned(products: ReturnableProducts, choice: ReturnChoice): boolean {
  const units = chosenUnits(products, choice);
  const entries = groupUnits(chosenGroups(products, choice));
  if (units.length === 0) return false;
  return products.lines.every((line) => {
    const chosen = chosenLine(choice, line);
    const back = units.find(({ lineId }) => lineId === line.id);
    const total = back ? PrecisionMath.add(back.quantity, back.promotionQuantity) : 0;
    const alone = PrecisionMath.subtract(total, unitsOf(line, entries));
    if (alone < 0 || alone > line.maxToReturn) return false;
    if (isUnitBroken(line, alone) || isPackBroken(line, chosen)) return false;
    return line.tracks.length === 0 || unitsInTracks(line, chosen.tracks) === total;
  });
}

/**
 * Whether the quantity is a fraction although only whole units can be returned. Fractions are allowed if the product is
 * sold by weight, if a fraction was sold, or if the customer returns everything that is left.
 */
function isUnitBroken({ weightUnit, soldQuantity, maxToReturn }: ReturnLine, quantity: number): boolean {
  const isSoldWhole = !weightUnit && Number.isInteger(soldQuantity);
  return isSoldWhole && !Number.isInteger(quantity) && quantity !== maxToReturn;
}

function chosenGroups({ promotionGroups }: ReturnableProducts, { groupIds }: ReturnChoice) {
  return promotionGroups.filter(({ id, returned }) => !returned && groupIds.has(id));
}

function groupUnits(groups: readonly ReturnPromotionGroup[]): readonly GroupUnits[] {
  return groups.flatMap(({ xVariants, yVariants }) => [...xVariants, ...yVariants]);
}

function unitsOf({ id }: ReturnLine, entries: readonly GroupUnits[]): number {
  return entries.reduce((sum, { line, quantity }) => (line.id === id ? sum + quantity : sum), 0);
}
