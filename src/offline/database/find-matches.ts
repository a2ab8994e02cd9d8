import type { Table } from 'dexie';

/** Many small reads at once take half as long as one after the other, and none of them holds up its thread. */
const ROWS_A_READ = 250;
const READS_AT_ONCE = 16;

/** Searches under way, the newest last. It goes first: whoever goes on typing waits for that one only. */
const searches: PromiseWithResolvers<unknown>[] = [];

/** The first rows by id that match. */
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
