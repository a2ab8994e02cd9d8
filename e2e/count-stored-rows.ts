import type { Page } from '@playwright/test';

/**
 * Counts the rows of a table, or only the rows whose keys start with `prefix`. Call this only after the app has created
 * the database. Otherwise, `indexedDB.open` would create an empty database without this table.
 */
export function countStoredRows(
  page: Page,
  database: string,
  table: string,
  prefix?: string,
): Promise<number> {
  return page.evaluate(
    ([name, store, start]) =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open(name);
        opening.onerror = () => reject(new Error(`The database ${name} could not be opened.`));
        opening.onsuccess = () => {
          const keys = start === undefined ? undefined : IDBKeyRange.bound(start, `${start}\uffff`);
          const counting = opening.result.transaction(store).objectStore(store).count(keys);
          counting.onsuccess = () => resolve(counting.result);
          opening.result.close();
        };
      }),
    [database, table, prefix] as const,
  );
}
