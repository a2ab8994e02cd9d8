/**
 * Whether two values have the same content, including all nested objects. If both values refer to the same nested
 * object in memory, its fields aren't compared, which saves time.
 */
export function isSameRecord(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const one = a as Record<string, unknown>;
  const other = b as Record<string, unknown>;
  for (const key in one) if (!isSameRecord(one[key], other[key])) return false;
  // A missing field counts as equal to a field that is `undefined`.
  for (const key in other) if (!(key in one) && other[key] !== undefined) return false;
  return true;
}
