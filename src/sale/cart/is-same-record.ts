/** Whether two records say the same. Parts that both share cost nothing to compare. */
export function isSameRecord(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const one = a as Record<string, unknown>;
  const other = b as Record<string, unknown>;
  for (const key in one) if (!isSameRecord(one[key], other[key])) return false;
  // What is absent on one side and undefined on the other is the same.
  for (const key in other) if (!(key in one) && other[key] !== undefined) return false;
  return true;
}
