/**
 * Updates a list that is already on the screen. The entries keep their places, so that the user doesn't tap the wrong
 * one.
 */
export function updateInPlace<Entry extends { readonly id: number }>(
  older: readonly Entry[],
  fresh: readonly Entry[],
): readonly Entry[] {
  const byId = new Map(fresh.map((entry) => [entry.id, entry]));
  const known = new Set(older.map(({ id }) => id));
  return [...older.map((entry) => byId.get(entry.id) ?? entry), ...fresh.filter(({ id }) => !known.has(id))];
}
