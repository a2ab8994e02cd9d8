import { describe, expect, it } from 'vitest';
import { roundAmount } from '../../core/money/money-helpers';
import { cartSequences, playSequence } from './cart-sequences';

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
