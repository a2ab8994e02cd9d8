/*
 * Checks the tax and discount formulas with exact expected results, including a fixed discount
 * that is larger than the price.
 */
import { expect, it } from 'vitest';
import { commonCalculationService as calc } from './common-calculation-service';

// With tax, 9.99 becomes 9.99 + 1.4985 = 11.4885, and three units cost 34.4655. The fixed discount
// of 80 is cut to the price, 50.
it.each([
  ['price with tax', calc.calculateTaxInclusivePrice(9.99, 0.15), 11.4885],
  ['price of several units with tax', calc.calculateTaxInclusivePrice(9.99, 0.15, 3), 34.4655],
  ['price without tax', calc.calculateTaxExclusiveFromTaxInclusive(115, 0.15), 100],
  ['price without tax, rounded', calc.calculateTaxExclusiveFromTaxInclusive(9.99, 0.15), 8.68695652],
  ['percentage discount', calc.calculateDiscountAmount(50, 0.2, 'Percentage'), 10],
  ['fixed discount above the price', calc.calculateDiscountAmount(50, 80, 'Fixed'), 50],
  ['discounted price', calc.calculateDiscountedPrice(50, 0.2, 'Percentage'), 40],
])('calculates the tax and the discount on a price: %s', (_, result, expected) => {
  expect(result).toBe(expected);
});
