import type { Table } from 'dexie';
import type { Customer } from './customer';
import { nationalNumber } from './national-number';
import { findMatches } from '../database/find-matches';
import { foldText } from '../database/fold-text';

const MOST_CUSTOMERS_FOUND = 10;

/** The first customers by id whose name, code or phone number holds the text. All may have to be read. */
export function searchCustomers(customers: Table<Customer, number>, query: string): Promise<Customer[]> {
  const text = foldText(query);
  return findMatches(customers, MOST_CUSTOMERS_FOUND, ({ name, code, mobileNumber }) =>
    [name, code, mobileNumber].some((value) => value && foldText(value).includes(text)),
  );
}

/** The customers with a whole phone number: an index answers at once. None for any other text. */
export async function findByPhoneNumber(
  customers: Table<Customer, number>,
  typed: string,
): Promise<Customer[]> {
  const spellings = phoneNumberSpellings(foldText(typed));
  const found = await Promise.all(
    spellings.map((number) => customers.where('mobileNumber').equals(number).toArray()),
  );
  return found.flat().slice(0, MOST_CUSTOMERS_FOUND);
}

/** Cashiers type a Saudi number as they are told it; records have it with the country's code or without. */
function phoneNumberSpellings(typed: string): string[] {
  const national = nationalNumber(typed);
  if (national) return ['+966', '966', '0', ''].map((code) => code + national);
  const number = typed.replace(/[\s-]/g, '');
  return /^\+?\d{8,}$/.test(number) ? [number] : [];
}
