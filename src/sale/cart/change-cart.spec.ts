import { describe, expect, it } from 'vitest';
import { roundAmount } from '../../core/money/money-helpers';
import { CategoryModel } from '../../offline/catalogue/category-model';
import { setCategoryParents } from '../../offline/catalogue/set-category-parents';
import { cartSequences, playSequence } from './cart-sequences';
import { rules, sellItem } from './cart-test-data';
import { changeCart } from './change-cart';
import { emptyCart } from './sale-cart';

describe.each([
  ['older', false],
  ['newer', true],
] as const)('a cart for the %s back end', (family, isPosReborn) => {
  it.each(cartSequences)('$name', (sequence) => {
    const { totals } = playSequence(sequence, isPosReborn);
    const { total } = sequence;
    const { subtotal, promotions, discount, tax } = totals;
    expect(roundAmount(subtotal - promotions - discount + tax)).toBe(totals.total);
    expect(totals).toMatchObject({
      ...sequence.totals,
      total: typeof total === 'number' ? total : total[family],
    });
  });
});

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
