/*
 * Replays prepared sequences of cart changes through `changeCart` and compares the totals with the
 * expected ones, for both values of `isPosReborn`. Other tests build carts step by step, each
 * change starting from the cart that the previous one returned, to check that neither the order of
 * scans nor a switch of the tax setting changes the total. The last test stands outside this pair
 * of runs and only checks that a loop between categories does no harm.
 */
import { describe, expect, it } from 'vitest';
import { TaxationType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { CategoryModel } from '../../products/category-model';
import { setCategoryParents } from '../../products/set-category-parents';
import { rules, sellItem } from './cart-data.testing';
import { cartSequences, playSequence, rulesFor, type Step } from './cart-sequences.testing';
import { type CartChange, changeCart } from './change-cart';
import { type CartRules, emptyCart } from './sale-cart';

const { EXCLUSIVE, INCLUSIVE } = TaxationType;

describe.each([
  ['older', false],
  ['newer', true],
] as const)('the cart for the %s API', (_, isPosReborn) => {
  it.each(cartSequences)('the cart has the right subtotal, discount, tax and total: $name', (sequence) => {
    const { totals } = playSequence(sequence, isPosReborn);
    const { total } = sequence;
    const { subtotal, promotions, discount, tax } = totals;
    // The parts are added up first and rounded once, and the result must match the total exactly.
    expect(roundAmount(subtotal - promotions - discount + tax)).toBe(totals.total);
    // `toMatchObject` compares only the fields that a sequence lists, so a sequence may leave out
    // parts of the totals.
    expect(totals).toMatchObject({ ...sequence.totals, total });
  });

  it('the total of a cart does not depend on the order in which its products were scanned', () => {
    for (const { name, taxation, steps, total } of cartSequences) {
      // Only sequences made up entirely of added products can be reordered. An edit or a deletion
      // needs its line to be in the cart already.
      if (!steps.every(isScan)) continue;
      const rulesNow = rulesFor(taxation, isPosReborn);
      const scans = steps.flatMap(pieceByPiece);
      // Stride 1 keeps the original order and stride 100 reverses it. The other two mix the scans.
      for (const stride of [1, 29, 47, 100]) {
        let cart = emptyCart();
        for (const scan of shuffled(scans, stride)) {
          const alone = changeCart(emptyCart(), scan, rulesNow).cart;
          const { cart: more } = changeCart(cart, scan, rulesNow);
          const added = roundAmount(more.totals.total - cart.totals.total);
          // A product must not raise the total by more than it costs on its own. Both amounts are rounded, so allow a
          // difference of 0.01.
          expect(added, name).toBeLessThanOrEqual(alone.totals.total + 0.01);
          cart = more;
        }
        expect(cart.totals.total, name).toBe(total);
      }
    }
  });

  it.each([
    [INCLUSIVE, EXCLUSIVE],
    [EXCLUSIVE, INCLUSIVE],
  ])(
    'the total of a cart stays the same when the merchant changes the tax setting for prices from %s to %s',
    (before, after) => {
      const [old, now] = [rulesFor(before, isPosReborn), rulesFor(after, isPosReborn)];
      // Take only the sequences made for the old setting, so that the recalculation really meets a
      // different one.
      for (const sequence of cartSequences.filter(({ taxation }) => taxation === before)) {
        const cart = playSequence(sequence, isPosReborn);
        expect(changeCart(cart, { type: 'rules' }, now).cart.totals, sequence.name).toEqual(cart.totals);
      }

      // Adds a dish for 115 with cheese for 11.50. These prices include tax; without tax, they are 100 and 10.
      const dish = (id: number, { priceConfiguration }: CartRules): CartChange => {
        const [price, ofCheese] = priceConfiguration.sellTaxStatus === INCLUSIVE ? [115, 11.5] : [100, 10];
        const cheese = { id: 50, name: 'Cheese', price: ofCheese, quantity: 1, extra: {} };
        return {
          type: 'add',
          item: sellItem(id, price, { extras: [cheese] }, { pricedBy: priceConfiguration }),
        };
      };
      const first = changeCart(emptyCart(), dish(1, old), old).cart;
      // The second dish has prices of the other kind than the cart it joins, so they must be
      // converted first. Each dish costs 126.50 with tax, which makes 253.
      const second = changeCart(first, dish(2, now), now).cart;
      expect(second.totals.total).toBe(253);
      // The merchant switched between prices with tax and prices without tax after the dish was loaded. In both
      // directions, the total with tax must stay 126.50: 115 for the dish and 11.50 for extra cheese.
      expect(changeCart(emptyCart(), dish(1, old), now).cart.totals.total).toBe(126.5);
    },
  );
});

type Scan = Extract<CartChange, { type: 'add' }>;

function isScan(step: Step): step is Scan {
  return typeof step !== 'function' && step.type === 'add';
}

/**
 * Splits a whole quantity into single pieces: 3 becomes three scans of 1. A fraction such as 0.75
 * stays one scan, and 0 gives none.
 */
function pieceByPiece({ type, item }: Scan): readonly Scan[] {
  const pieces = Number.isInteger(item.quantity) ? item.quantity : 1;
  return Array.from({ length: pieces }, () => ({
    type,
    item: { ...item, quantity: item.quantity / pieces },
  }));
}

/**
 * Reorders the scans in a repeatable way. Because 101 is prime, up to 100 scans all get different
 * ranks. With stride 47, three scans get the ranks 47, 94 and 40, so the third comes first.
 */
function shuffled(scans: readonly Scan[], stride: number): readonly Scan[] {
  return scans
    .map((scan, position) => ({ scan, rank: (stride * (position + 1)) % 101 }))
    .toSorted((a, b) => a.rank - b.rank)
    .map(({ scan }) => scan);
}

it('a product can be added to the cart even if two of the shop’s categories are each other’s parent by mistake', () => {
  const categories = [
    new CategoryModel({ id: 1, name: 'A', parentId: 2 }),
    new CategoryModel({ id: 2, name: 'B', parentId: 1 }),
  ];
  for (const category of categories) setCategoryParents(categories, category);
  const item = sellItem(1, 10);
  const { cart } = changeCart(
    emptyCart(),
    { type: 'add', item },
    { ...rules, isPosReborn: true, categories },
  );
  expect(cart.totals.total).toBe(11.5);
});
