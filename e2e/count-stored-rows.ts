import type { Page } from '@playwright/test';

/** Call this only when the IndexedDB database exists. Otherwise, `indexedDB.open` would create an empty database. */
export function countStoredRows(page: Page, database: string, table: string): Promise<number> {
  return page.evaluate(
    ([name, store]) =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open(name);
        opening.onerror = () => reject(new Error(`The database ${name} could not be opened.`));
        opening.onsuccess = () => {
          const counting = opening.result.transaction(store).objectStore(store).count();
          counting.onsuccess = () => resolve(counting.result);
          opening.result.close();
        };
      }),
    [database, table] as const,
  );
}
