/**
 * Rounds a number. Halves are rounded away from zero: -0.125 becomes -0.13. The factor 1 + Number.EPSILON is for
 * numbers such as 1.005. JavaScript stores slightly less than 1.005, which would be rounded down to 1.
 */
export function round(value: number, digits = 2): number {
  const factor = 10 ** digits;
  return (Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + Number.EPSILON))) / factor;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
