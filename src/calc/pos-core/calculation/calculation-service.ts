/** A number in a calculation. `null` and `undefined` count as 0. */
export type Operand = number | null | undefined;

/**
 * Decimal arithmetic on plain numbers, so that 0.1 + 0.2 gives 0.3. Results are rounded to a fixed number of decimals.
 *
 * The order of factors matters: `multiply` rounds the first factor before it multiplies, but not the second factor.
 * Every program that calculates the same cart has to follow these rules, or its total may differ in the last decimal.
 */
export class CalculationService {
  readonly options: { readonly precision: number };

  constructor(precision = 8) {
    this.options = { precision };
  }

  add(a: Operand, b: Operand): number {
    return add(a, b, 10 ** this.options.precision);
  }

  subtract(a: Operand, b: Operand): number {
    return subtract(a, b, 10 ** this.options.precision);
  }

  multiply(a: Operand, b: Operand): number {
    const scale = 10 ** this.options.precision;
    return toUnits((toUnits(a, scale) * (b ?? 0)) / scale, scale) / scale;
  }

  /** Dividing by 0 gives `Infinity`, and 0 divided by 0 gives `NaN`, so the caller has to check the divisor. */
  divide(a: Operand, b: Operand): number {
    const scale = 10 ** this.options.precision;
    return toUnits(toUnits(a, scale) / toFourDecimals((b ?? 0) * scale), scale) / scale;
  }

  roundToFixedDigits(x: Operand, digits = 2): number {
    const scale = 10 ** digits;
    return toUnits(x, scale) / scale;
  }

  addWith2DecimalPrecision(a: Operand, b: Operand): number {
    return add(a, b, 100);
  }

  subtractWith2DecimalPrecision(a: Operand, b: Operand): number {
    return subtract(a, b, 100);
  }

  /**
   * Rounds 1.005 to 1.01. JavaScript stores 1.005 as a slightly smaller number, so a tiny amount is added before
   * rounding.
   */
  roundTo2Decimals(x: number): number {
    return Math.round((x + Number.EPSILON) * 100) / 100;
  }
}

function add(a: Operand, b: Operand, scale: number): number {
  return (toUnits(a, scale) + toUnits(b, scale)) / scale;
}

function subtract(a: Operand, b: Operand, scale: number): number {
  return (toUnits(a, scale) - toUnits(b, scale)) / scale;
}

/**
 * Returns the whole number nearest to x × scale; halves are rounded up. Before that, x × scale is itself rounded to
 * four decimals, so a fraction of 0.49995 becomes 0.5 and is rounded up as well.
 */
function toUnits(x: Operand, scale: number): number {
  const scaled = (x ?? 0) * scale;
  const whole = Math.floor(scaled);
  return whole + (scaled - whole >= 0.49995 ? 1 : 0);
}

function toFourDecimals(x: number): number {
  return Number.isInteger(x) ? x : Number(x.toFixed(4));
}
