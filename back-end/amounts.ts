/**
 * Rounds a number. Halves are rounded away from zero: -0.125 becomes -0.13. Without the factor 1 + Number.EPSILON,
 * 1.005 would become 1 instead of 1.01, because JavaScript stores a slightly lower number.
 */
export function round(value: number, digits = 2): number {
  const factor = 10 ** digits;
  return (Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + Number.EPSILON))) / factor;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
