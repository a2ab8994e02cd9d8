/** 0, false and the empty text are values too. */
export function isDefined<T>(value: T): value is NonNullable<T> {
  return value !== undefined && value !== null;
}
