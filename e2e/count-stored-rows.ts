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
    async ([name, store, start]) => {
      const resultOf = <T>(request: IDBRequest<T>) =>
        new Promise<T>((resolve, reject) => {
          request.onsuccess = () => resolve(request.result);
          request.onerror = () => reject(new Error(request.error?.message));
        });
      const opened = await resultOf(indexedDB.open(name));
      try {
        const keys = start === undefined ? undefined : IDBKeyRange.bound(start, `${start}\uffff`);
        return await resultOf(opened.transaction(store).objectStore(store).count(keys));
      } finally {
        opened.close();
      }
    },
    [database, table, prefix] as const,
  );
}
