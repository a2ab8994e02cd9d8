import type { Page } from '@playwright/test';

/** Returns the number of rows in a table of the device's database. The database must already exist. */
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
