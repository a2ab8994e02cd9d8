/**
 * Returns a deep copy of an object or array. The result is the same as that of `JSON.parse(JSON.stringify(record))`,
 * but this function is much faster. As in JSON, `undefined` fields are left out, NaN and infinite numbers become null,
 * and dates become strings.
 */
export function copyRecord<T>(record: T): T {
  // `copyValue` returns `unknown`, since TypeScript can't follow the type of the record through the recursion.
  return copyValue(record) as T;
}

function copyValue(value: unknown): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) {
    // Copy a list of numbers in one step. A promotion may list thousands of product IDs, so copying them one by one
    // would be slow.
    const isListOfNumbers = value.every((item) => Number.isFinite(item));
    return isListOfNumbers ? value.slice() : value.map((item) => copyValue(item) ?? null);
  }
  if (value instanceof Date) return value.toJSON();

  const record = value as Record<string, unknown>;
  const copy: Record<string, unknown> = {};
  for (const key in record) {
    const field = record[key];
    if (field !== undefined) copy[key] = copyValue(field);
  }
  return copy;
}
