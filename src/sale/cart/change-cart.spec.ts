import { describe, expect, it } from 'vitest';
import { roundAmount } from '../../core/money/money-helpers';
import { CategoryModel } from '../../products/category-model';
import { setCategoryParents } from '../../products/set-category-parents';
import { cartSequences, playSequence, rulesFor, type Step } from './cart-sequences';
import { rules, sellItem } from './cart-test-data';
import { type CartChange, changeCart } from './change-cart';
import { emptyCart } from './sale-cart';

describe.each([
  ['older', false],
  ['newer', true],
] as const)('a cart for the %s back end', (_, isPosReborn) => {
  it.each(cartSequences)('$name', (sequence) => {
    const { totals } = playSequence(sequence, isPosReborn);
    const { total } = sequence;
    const { subtotal, promotions, discount, tax } = totals;
    expect(roundAmount(subtotal - promotions - discount + tax)).toBe(totals.total);
    expect(totals).toMatchObject({ ...sequence.totals, total });
  });

  it('costs the same in every order of its scans, and no article adds more than its own price', () => {
    for (const { name, taxation, steps, total } of cartSequences) {
      if (!steps.every(isScan)) continue;
      const rulesNow = rulesFor(taxation, isPosReborn);
      const scans = steps.flatMap(pieceByPiece);
      for (const stride of [1, 29, 47, 100]) {
        let cart = emptyCart();
        for (const scan of shuffled(scans, stride)) {
          const alone = changeCart(emptyCart(), scan, rulesNow).cart;
          const { cart: more } = changeCart(cart, scan, rulesNow);
          const added = roundAmount(more.totals.total - cart.totals.total);
          // Each total is rounded by itself.
          expect(added, name).toBeLessThanOrEqual(alone.totals.total + 0.01);
          cart = more;
        }
        expect(cart.totals.total, name).toBe(total);
      }
    }
  });
});

type Scan = Extract<CartChange, { type: 'add' }>;

function isScan(step: Step): step is Scan {
  return typeof step !== 'function' && step.type === 'add';
}

function pieceByPiece({ type, item }: Scan): readonly Scan[] {
  const pieces = Number.isInteger(item.quantity) ? item.quantity : 1;
  return Array.from({ length: pieces }, () => ({
    type,
    item: { ...item, quantity: item.quantity / pieces },
  }));
}

function shuffled(scans: readonly Scan[], stride: number): readonly Scan[] {
  return scans
    .map((scan, position) => ({ scan, rank: (stride * (position + 1)) % 101 }))
    .toSorted((a, b) => a.rank - b.rank)
    .map(({ scan }) => scan);
}

it('sells though categories lie within each other', () => {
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
