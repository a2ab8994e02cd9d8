/*
 * Checks how the cashier's choice becomes returned units and when it can be returned. Each test
 * starts from `nothingChosen`, applies changes that return a new choice, and passes the result to
 * `chosenUnits` or `canBeReturned`. The cases cover serial numbers in promotions, packs with
 * several serial numbers, and fractions of a unit.
 */
import { expect, it } from 'vitest';
import type { ReturnLine, ReturnPromotionGroup } from './lines/return-line';
import {
  changeLine,
  chooseGroup,
  chooseTrack,
  chosenLine,
  chosenUnits,
  canBeReturned,
  linesMissingTracks,
  nothingChosen,
} from './return-choice';

/**
 * `maxToReturn` limits only the units outside promotion groups. With 0, the line itself counts as
 * returned, but its serial numbers can still be chosen for a group.
 */
function phones(serials: readonly string[], maxToReturn: number): ReturnLine {
  return {
    id: 7,
    sno: 0,
    sku: '5001',
    name: 'Phone',
    soldQuantity: maxToReturn,
    maxToReturn,
    returned: maxToReturn === 0,
    hide: maxToReturn === 0,
    extras: [],
    tracksPerUnit: 1,
    weightUnit: '',
    trackType: 'serial',
    tracks: serials.map((trackNo) => ({ trackNo, maxToReturn: 1, returned: false })),
    isDigital: false,
  };
}

const saleOf = (line: ReturnLine) => {
  // The phone is in `yVariants`, so `chosenUnits` reports it as `promotionQuantity`, not as
  // `quantity`.
  const group: ReturnPromotionGroup = {
    id: 'free phone',
    returned: false,
    isDigital: false,
    xVariants: [],
    yVariants: [{ line, quantity: 1 }],
  };
  return { products: { lines: [line], promotionGroups: [group] }, group };
};

it('selects the serial number of a returned product automatically if there is only one to choose from', () => {
  const only = phones(['A'], 0);
  const { products, group } = saleOf(only);
  const chosen = chooseGroup(products, nothingChosen, group, true);
  expect(canBeReturned(products, chosen)).toBe(true);
  expect(chosenUnits(products, chosen)).toEqual([
    { lineId: 7, quantity: 0, promotionQuantity: 1, tracks: [{ trackNo: 'A', quantity: 1 }] },
  ]);
  // The phone was sold as part of a promotion. When the cashier takes the promotion's products out of the return, the
  // phone's serial number must be deselected, too. Otherwise, the phone would still be returned, but as a single
  // product at the normal price.
  expect(chosenUnits(products, chooseGroup(products, chosen, group, false))).toEqual([]);

  // Three serial numbers are left, but the group needs only one, so none is selected
  // automatically.
  const several = phones(['A', 'B', 'C'], 2);
  const other = saleOf(several);
  const open = chooseGroup(other.products, nothingChosen, other.group, true);
  expect(chosenLine(open, several).tracks).toEqual([]);
  expect([linesMissingTracks(other.products, open), canBeReturned(other.products, open)]).toEqual([
    [several],
    false,
  ]);
  // One serial number covers the group's one unit. No units remain outside the group, so the
  // return is complete.
  const picked = chooseTrack(open, several, 'B', 1);
  expect([linesMissingTracks(other.products, picked), canBeReturned(other.products, picked)]).toEqual([
    [],
    true,
  ]);
});

it('a pack of two units can only be returned with both of its serial numbers', () => {
  // Two packs with two serial numbers each.
  const pairs: ReturnLine = { ...phones(['A', 'B', 'C', 'D'], 2), tracksPerUnit: 2, packRate: 2 };
  const products = { lines: [pairs], promotionGroups: [] };
  const choose = (...serials: string[]) =>
    serials.reduce((choice, trackNo) => chooseTrack(choice, pairs, trackNo, 1), nothingChosen);
  const units = (...serials: string[]) =>
    chosenUnits(products, choose(...serials)).map(({ quantity }) => quantity);
  // Incomplete packs are rounded down: one serial number is 0.5 packs and gives no units, and
  // three are 1.5 packs and give one.
  expect([units('A'), units('A', 'B'), units('A', 'B', 'C')]).toEqual([[], [1], [1]]);
  // Three serial numbers also count as one pack, but the third belongs to a broken pack, which
  // blocks the return.
  expect([canBeReturned(products, choose('A', 'B')), canBeReturned(products, choose('A', 'B', 'C'))]).toEqual(
    [true, false],
  );
});

it.each([
  { typed: 0, isTaken: false },
  { typed: 1, isTaken: true },
  { typed: 1.5, isTaken: false },
  { typed: 1.5, products: { weightUnit: 'kg' }, isTaken: true },
  { typed: 0.5, products: { soldQuantity: 2.5, maxToReturn: 2 }, isTaken: true },
  // Half a unit was returned earlier, so only the other half is left.
  { typed: 0.5, products: { maxToReturn: 0.5 }, isTaken: true },
])(
  'only allows a fraction of a unit if the product was sold in fractions or only a fraction is left: $typed $products',
  ({ typed, products, isTaken }) => {
    // Without serial numbers, the line has no tracks, so the typed `quantity` counts. By default,
    // three whole units were sold and all three are left.
    const line: ReturnLine = { ...phones([], 3), ...products };
    const choice = changeLine(nothingChosen, line, { selected: true, quantity: typed });
    expect(canBeReturned({ lines: [line], promotionGroups: [] }, choice)).toBe(isTaken);
  },
);
