/*
 * Checks the arithmetic, rounding and display of amounts, mainly with values for which plain
 * floating-point numbers or another order of rounding would give a different result.
 */
import { describe, expect, it } from 'vitest';
import { AmountFormatPipe } from './amount-format-pipe';
import { roundAmount } from './money-helpers';
import { PrecisionMath, type StoredTax } from './precision-math';

describe('PrecisionMath', () => {
  it('adds up amounts that are stored as formatted text, such as 1,234.5 or (2.50) for -2.5', () => {
    expect(PrecisionMath.multiply(0.1, 3)).toBe(0.3);
    expect(PrecisionMath.add(undefined, 5)).toBe(5);
    expect(PrecisionMath.add('1,234.5', 0)).toBe(1234.5);
    expect(PrecisionMath.add('(2.50)', '')).toBe(-2.5);
    expect(PrecisionMath.add(2, undefined)).toBe(2);
    expect(PrecisionMath.multiply(2, undefined)).toBeNaN();
  });

  const simple: StoredTax = { rate: 15 };
  // The simple rates add up to 15%, so 100 becomes 115. The compound 2% is charged on that:
  // 117.30.
  const compound: StoredTax = {
    coumpoundTaxLineId: 4,
    CoumpoundTax: { rate: 2 },
    TaxLines: [{ rate: 5 }, { rate: 10 }],
  };
  // 1.125 shows that the amount is rounded first: 1.13 × 1.15 gives 1.30, but 1.125 × 1.15 would
  // give 1.29.
  it.each([
    [100, simple, 115],
    [10.006, simple, 11.51],
    [1.125, simple, 1.3],
    [100, compound, 117.3],
    [33.33, compound, 39.1],
  ])('adds tax and rounds to halalas: %d with the tax %j is %d', (amount, tax, expected) => {
    expect(PrecisionMath.calculateInclusiveValue(amount, tax)).toBe(expected);
  });
});

it('rounds amounts to the nearest halala (0.01 SAR), and half a halala up', () => {
  expect([1.005, -1.005, 2.675].map((value) => roundAmount(value))).toEqual([1.01, -1, 2.68]);
});

it('shows an amount without decimals if it is a whole number', () => {
  const shown = [undefined, 999, 1000, -1500, 12.5, 0.004, -0.004, 11.999, 12.345, 1234.5].map((value) =>
    new AmountFormatPipe().transform(value),
  );
  // Only values from 1000 up get commas as whole numbers, so -1500 has none. 11.999 is formatted
  // as "12.00" and then loses its decimals.
  expect(shown).toEqual(['', '999', '1,000', '-1500', '12.50', '0', '0', '12', '12.35', '1,234.50']);
});
