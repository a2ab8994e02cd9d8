/*
 * Checks the rounding rules of the decimal calculators in two ways. A table compares single
 * calculations with exact results, including missing operands, negative halves and division by 0.
 * A sweep over many magnitudes then compares the fast rounding with a slower reference that goes
 * through text.
 */
import { describe, expect, it } from 'vitest';
import { costCalculator } from '../../service-common/cost-calculator';
import { quantityCalculator } from '../../service-common/quantity-calculator';
import { CalculationService } from './calculation-service';

const calc = new CalculationService();

describe('CalculationService', () => {
  // In the row for 0.49995, the input is 100000000.49999 units of 1e-8. Its fraction reaches the
  // limit, so it becomes 100000001 units. When subtracting at 2 decimals, each operand is rounded
  // first: 300 − 101 gives 199, so 1.99.
  it.each([
    ['add', calc.add(0.1, 0.2), 0.3],
    ['subtract', calc.subtract(0.3, 0.1), 0.2],
    ['multiply', calc.multiply(3, 10.005), 30.015],
    ['divide', calc.divide(10, 3), 3.33333333],
    ['divide, rounding up', calc.divide(2, 3), 0.66666667],
    ['halves are rounded up', calc.multiply(0.000000005, 1), 0.00000001],
    ['negative halves are rounded up, too', calc.multiply(-0.000000005, 1), 0],
    ['a fraction of 0.49995 is rounded up', calc.add(1.0000000049999, 0), 1.00000001],
    ['a missing operand is 0', calc.add(null, calc.multiply(2, undefined)), 0],
    ['2 decimals', calc.roundToFixedDigits(2.675), 2.68],
    ['2 decimals of a number that is stored too low', calc.roundToFixedDigits(1.005), 1.01],
    ['2 decimals, below 0', calc.roundToFixedDigits(-0.125), -0.12],
    ['plain rounding', calc.roundTo2Decimals(1.005), 1.01],
    ['add at 2 decimals', calc.addWith2DecimalPrecision(1.005, 2), 3.01],
    ['subtract at 2 decimals', calc.subtractWith2DecimalPrecision(3, 1.005), 1.99],
    ['only the first factor is rounded', quantityCalculator.multiply(1.2345, 2), 2.47],
    ['the second factor is not rounded', quantityCalculator.multiply(2, 1.2345), 2.469],
    ['quantities have 3 decimals', quantityCalculator.divide(10, 3), 3.333],
    ['costs have 8 decimals', costCalculator.divide(10, 3), 3.33333333],
    ['1 divided by 0', calc.divide(1, 0), Infinity],
    ['0 divided by 0', calc.divide(0, 0), NaN],
  ])('calculates without errors such as 0.1 + 0.2 = 0.30000000000000004: %s', (_, result, expected) => {
    // `toBe` allows no tolerance, but it treats `NaN` as equal to itself, which the last row
    // needs.
    expect(result).toBe(expected);
  });

  // The app's fast rounding method must give the same results as `asText`. Other programs that calculate the same carts
  // round like `asText`, and their totals must match the app's. The test uses numbers that are almost halfway between
  // two rounded values, because the two methods are most likely to differ there.
  it('the fast rounding method gives the same results as the slower method with `toFixed`', () => {
    const asText = (x: number): number => Math.round(Number((x * 1e8).toFixed(4))) / 1e8 + 0;
    // The parts above 0.5 matter for negative numbers. For example, −1.50005 is rounded down to −2
    // first, which leaves a fraction of 0.49995, exactly the limit in `toUnits`.
    const nearHalves = [0.49994999, 0.49995, 0.49995001, 0.4999999, 0.5, 0.50004999, 0.50005, 0.50005001];

    const differences: number[] = [];
    // Steps of about 7 % cover amounts from 0.00000001 to a million in a few hundred rounds.
    // `Math.ceil` keeps `units` whole and makes it grow even at the start, from 1 to 2.
    for (let units = 1; units < 1e14; units = Math.ceil(units * 1.07)) {
      for (const part of nearHalves) {
        for (const x of [(units + part) / 1e8, -(units + part) / 1e8]) {
          if (calc.roundToFixedDigits(x, 8) !== asText(x)) differences.push(x);
        }
      }
    }
    // Comparing the whole list makes a failure show the numbers that differ, not just the first
    // one.
    expect(differences).toEqual([]);
  });
});
