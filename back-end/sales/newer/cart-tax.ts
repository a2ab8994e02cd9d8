import type { Tax as CartTax } from '../../../src/calc/pos-core/cart/cart-types';
import type { Tax } from '../../sign-in/taxes';

/**
 * Converts a tax to the format of carts, in which 15 % is written as 0.15. A tax can consist of several taxes, which
 * are listed in `taxLines`. One of them can be a compound tax, which is charged on the price including the other taxes.
 * The compound tax comes last in the list.
 */
export function cartTax({ id, name, code, rate, TaxLines, CoumpoundTax }: Tax): CartTax {
  const simple = TaxLines.map((line) => ({
    ...line,
    rate: line.rate / 100,
    type: 'Simple' as const,
  }));
  return {
    id,
    name,
    code,
    rate: rate / 100,
    taxLines: CoumpoundTax
      ? [...simple, { ...CoumpoundTax, rate: CoumpoundTax.rate / 100, taxId: id, type: 'Compound' }]
      : simple,
  };
}
