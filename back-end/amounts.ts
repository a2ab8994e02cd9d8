/**
 * Rounds half away from zero. The factor 1 + Number.EPSILON corrects values such as 1.005: floating point stores
 * slightly less, which would be rounded down.
 */
export function round(value: number, digits = 2): number {
  const factor = 10 ** digits;
  return (Math.sign(value) * Math.round(Math.abs(value) * factor * (1 + Number.EPSILON))) / factor;
}

export function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
