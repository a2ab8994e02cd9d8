/** Rounds a number. Halves are rounded away from zero: -0.125 becomes -0.13. */
export function round(value: number, digits = 2): number {
  const factor = 10 ** digits;
  // JavaScript stores 1.005 slightly too low. Without `Number.EPSILON`, the result would be 1 instead of 1.01.
  return (Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + Number.EPSILON))) / factor;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
