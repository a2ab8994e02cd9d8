/** A number that may be missing from the record it comes from; it then counts as 0. */
export type Operand = number | null | undefined;

/**
 * Decimal arithmetic on plain numbers. A value is held as a whole number of units of its last
 * decimal, so 0.1 + 0.2 is 0.3.
 *
 * The order of operands matters: only the first one of a product is rounded before multiplying.
 * Every program that computes the same cart has to follow these rules to agree on its last decimal.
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

  /** Dividing by 0 gives an infinity, and 0 ÷ 0 gives NaN: the caller tests the divisor. */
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

  /** The smallest step is added first, so that 1.005, stored a little below its value, gives 1.01. */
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
 * The whole number of units nearest to x. The scaled value counts with four decimals, halves go
 * up: 0.49995 is already written 0.5000, so that is where the next unit begins.
 */
function toUnits(x: Operand, scale: number): number {
  const scaled = (x ?? 0) * scale;
  const whole = Math.floor(scaled);
  return whole + (scaled - whole >= 0.49995 ? 1 : 0);
}

function toFourDecimals(x: number): number {
  return Number.isInteger(x) ? x : Number(x.toFixed(4));
}
