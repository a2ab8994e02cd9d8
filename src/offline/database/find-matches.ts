import type { Table } from 'dexie';

/**
 * A search reads the table in small parts, several of them at the same time. This takes half as long as reading one
 * part after the other. The parts are small, so that reading one of them doesn't block the thread for long.
 */
const ROWS_A_READ = 250;
const READS_AT_ONCE = 16;

/**
 * The searches in progress, the newest last. While a user is typing, each keystroke starts a new search. The older
 * searches pause until the newest one has ended, because the user is waiting only for the newest results.
 */
const searches: PromiseWithResolvers<unknown>[] = [];

/** Returns up to `most` rows for which `matches` returns a truthy value, the lowest IDs first. */
export async function findMatches<Row>(
  table: Table<Row, number>,
  most: number,
  matches: (row: Row) => unknown,
): Promise<Row[]> {
  const search = Promise.withResolvers<unknown>();
  searches.push(search);
  try {
    const ids = await table.toCollection().primaryKeys();
    const reads = chunks(ids, ROWS_A_READ).map(
      (part) => () => table.where(':id').between(part[0], part.at(-1), true, true).toArray(),
    );
    const found: Row[] = [];
    for (const together of chunks(reads, READS_AT_ONCE)) {
      while (searches.at(-1) !== search) await searches.at(-1)?.promise;
      const rows = await Promise.all(together.map((read) => read()));
      found.push(...rows.flat().filter(matches));
      if (found.length >= most) break;
    }
    return found.slice(0, most);
  } finally {
    searches.splice(searches.indexOf(search), 1);
    search.resolve(undefined);
  }
}

function chunks<T>(list: readonly T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(list.length / size) }, (_, index) =>
    list.slice(index * size, (index + 1) * size),
  );
}
