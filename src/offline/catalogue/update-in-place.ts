/**
 * Updates a list on the screen without moving its entries, so that a tap never hits the wrong entry. Fresh entries
 * replace older ones with the same ID, and new entries are added at the end.
 */
export function updateInPlace<Entry extends { readonly id: number }>(
  older: readonly Entry[],
  fresh: readonly Entry[],
): readonly Entry[] {
  const byId = new Map(fresh.map((entry) => [entry.id, entry]));
  const known = new Set(older.map(({ id }) => id));
  return [...older.map((entry) => byId.get(entry.id) ?? entry), ...fresh.filter(({ id }) => !known.has(id))];
}
