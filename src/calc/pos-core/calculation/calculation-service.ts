/** A number in a calculation. `null` and `undefined` count as 0. */
export type Operand = number | null | undefined;

/**
 * Decimal arithmetic on plain numbers, so that 0.1 + 0.2 gives 0.3. Each result is rounded to a fixed number of
 * decimals.
 *
 * In `multiply`, only the first factor is rounded before the multiplication. So the order of the factors matters: with
 * three decimals, 1.2345 × 2 gives 2.47, but 2 × 1.2345 gives 2.469. Don't swap the factors in existing calls, because
 * other programs calculate the same carts and must get the same totals.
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
   * Rounds halves up, so 1.005 becomes 1.01. JavaScript stores 1.005 as a slightly smaller number, which would be
   * rounded down. So a tiny amount is added first.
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
 * Returns x × scale, rounded to a whole number. Halves are rounded up. So are numbers just below a half, because the
 * result is first rounded to four decimals: 2.49996 becomes 2.5, and then 3.
 */
function toUnits(x: Operand, scale: number): number {
  const scaled = (x ?? 0) * scale;
  const whole = Math.floor(scaled);
  return whole + (scaled - whole >= 0.49995 ? 1 : 0);
}

function toFourDecimals(x: number): number {
  return Number.isInteger(x) ? x : Number(x.toFixed(4));
}
