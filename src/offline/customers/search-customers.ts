import type { Table } from 'dexie';
import { findMatches } from '../database/find-matches';
import { foldText } from '../database/fold-text';
import type { Customer } from './customer';
import { nationalNumber } from './national-number';

const MAX_CUSTOMERS_FOUND = 10;

/**
 * Returns up to ten customers whose name, code or phone number contains `query`, the lowest IDs first. This can be
 * slow, because it may have to read all customers.
 */
export function searchCustomers(customers: Table<Customer, number>, query: string): Promise<Customer[]> {
  const text = foldText(query);
  return findMatches(customers, MAX_CUSTOMERS_FOUND, ({ name, code, mobileNumber }) =>
    [name, code, mobileNumber].some((value) => value && foldText(value).includes(text)),
  );
}

/**
 * Finds customers by their complete phone number. This search is fast, because it uses an index. Returns an empty list
 * if the text isn't a complete phone number.
 */
export async function findByPhoneNumber(
  customers: Table<Customer, number>,
  typed: string,
): Promise<Customer[]> {
  const spellings = phoneNumberSpellings(foldText(typed));
  const found = await Promise.all(
    spellings.map((number) => customers.where('mobileNumber').equals(number).toArray()),
  );
  return found.flat().slice(0, MAX_CUSTOMERS_FOUND);
}

/**
 * Returns all forms in which this phone number may be stored. For a Saudi number, there are four, for example
 * "+966501234567", "966501234567", "0501234567" and "501234567". A foreign number has only one.
 */
function phoneNumberSpellings(typed: string): string[] {
  const national = nationalNumber(typed);
  if (national) return ['+966', '966', '0', ''].map((code) => code + national);
  const number = typed.replace(/[\s-]/g, '');
  return /^\+?\d{8,}$/.test(number) ? [number] : [];
}
