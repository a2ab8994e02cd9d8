/**
 * Rounds half away from zero. The factor of 1 + Number.EPSILON corrects values such as 1.005, which floating point
 * stores slightly below the half.
 */
export function round(value: number, digits = 2): number {
  const factor = 10 ** digits;
  return (Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + Number.EPSILON))) / factor;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
