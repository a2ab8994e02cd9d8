/**
 * Adds newly loaded entries to a list that is already on the screen. The entries on the screen keep their places, so
 * that the user doesn't tap the wrong entry. An entry from `fresh` replaces the older entry with the same ID. All other
 * entries from `fresh` are added at the end.
 */
export function updateInPlace<Entry extends { readonly id: number }>(
  older: readonly Entry[],
  fresh: readonly Entry[],
): readonly Entry[] {
  const byId = new Map(fresh.map((entry) => [entry.id, entry]));
  const known = new Set(older.map(({ id }) => id));
  return [...older.map((entry) => byId.get(entry.id) ?? entry), ...fresh.filter(({ id }) => !known.has(id))];
}
