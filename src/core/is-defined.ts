/** Whether the value is neither `null` nor `undefined`. 0, `false` and the empty string count as defined. */
export function isDefined<T>(value: T): value is NonNullable<T> {
  return value !== undefined && value !== null;
}
