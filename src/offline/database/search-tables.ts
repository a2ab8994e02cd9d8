import type { Dexie } from 'dexie';
import type { Customer } from '../../customers/customer';
import { findMatches } from './find-matches';
import type { OfflineProductVariant } from '../catalogue/variant-types';

export const MOST_VARIANTS_FOUND = 40;
const MOST_CUSTOMERS_FOUND = 10;

/** The tables that are searched inside their texts, which means reading them row by row. */
export interface SearchedRows {
  readonly customers: Customer;
  readonly offlineProductVariants: OfflineProductVariant;
}

/** The first rows by id that hold the text. Case counts in phone numbers only, which have none. */
export async function searchTable(
  database: Dexie,
  tableName: keyof SearchedRows,
  query: string,
): Promise<SearchedRows[keyof SearchedRows][]> {
  const text = query.toLowerCase();
  const holdsText = (value: string | null | undefined) => value?.toLowerCase().includes(text);

  if (tableName === 'customers') {
    return findMatches<Customer>(
      database.table(tableName),
      MOST_CUSTOMERS_FOUND,
      ({ name, code, mobileNumber }) => holdsText(name) || holdsText(code) || mobileNumber?.includes(query),
    );
  }
  return findMatches<OfflineProductVariant>(
    database.table(tableName),
    MOST_VARIANTS_FOUND,
    ({ sku, name, barCode, product }) => [sku, name, barCode, product.name].some(holdsText),
  );
}
