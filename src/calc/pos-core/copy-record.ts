/**
 * A deep copy of a record, the same as writing it as JSON and reading it back but several times
 * faster: absent fields are left out, numbers that aren't finite become null, dates become text.
 */
export function copyRecord<T>(record: T): T {
  // The copy has the shape of the record, which the compiler can't follow through the recursion.
  return copyValue(record) as T;
}

function copyValue(value: unknown): unknown {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) {
    // A promotion may list thousands of products.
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
