/*
 * Finds the register, location and customer for a sale: an unknown register refuses the request, a
 * register without a location throws an error, and an unknown customer gives `undefined`.
 */
import { customerRecord } from '../customers/customer-record';
import { refuse } from '../http/request';
import type { Merchant, Register, StockLocation } from '../state';
import type { SoldTo } from './invoice-book';

export function registerOf({ registers }: Merchant, id: number): Register {
  return registers.find((register) => register.id === id) ?? refuse(400, 'register not found');
}

export function locationOf({ locations }: Merchant, { id, locationId }: Register): StockLocation {
  const location = locations.find((candidate) => candidate.id === locationId);
  if (!location) throw new Error(`Register ${id} has no location.`);
  return location;
}

export function customerOf({ customers }: Merchant, id: number | null | undefined): SoldTo | undefined {
  // An ID of 0 counts as no customer, just like `null`.
  const customer = id ? customers.get(id) : undefined;
  return customer && customerRecord(customer);
}
