import { describe, expect, it } from 'vitest';
import { cartSequences, playSequence } from './cart-sequences';

describe.each([
  ['older', false],
  ['newer', true],
] as const)('a cart for the %s back end', (family, isPosReborn) => {
  it.each(cartSequences)('$name', (sequence) => {
    const { totals } = playSequence(sequence, isPosReborn);
    const { total } = sequence;
    expect(totals).toMatchObject({
      ...sequence.totals,
      total: typeof total === 'number' ? total : total[family],
    });
  });
});
