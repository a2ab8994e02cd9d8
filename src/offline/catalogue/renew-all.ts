/** Fresh records stand where the older ones with their ids stood, others behind them: nothing moves under a finger. */
export function renewAll<Entry extends { readonly id: number }>(
  older: readonly Entry[],
  fresh: readonly Entry[],
): readonly Entry[] {
  const byId = new Map(fresh.map((entry) => [entry.id, entry]));
  const known = new Set(older.map(({ id }) => id));
  return [...older.map((entry) => byId.get(entry.id) ?? entry), ...fresh.filter(({ id }) => !known.has(id))];
}
