import { Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import type { Customer } from './customer';
import { LocalDatabase } from '../database/local-database';
import { findByPhoneNumber } from './search-customers';

/** Customers for offline search and offline sales. Failures are logged and yield nothing. */
@Service()
export class CustomerStoreService {
  async putCustomers(customers: readonly Customer[]): Promise<void> {
    try {
      const database = await LocalDatabase.getDB();
      await database.customers.bulkPut(customers);
    } catch (error) {
      console.error(`failed to put customers due to error: ${messageOf(error)}`);
    }
  }

  /** Up to ten, by id: those with this phone number, or else those whose texts hold the query. */
  async findCustomers(query: string): Promise<Customer[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      const withNumber = await findByPhoneNumber(database.customers, query);
      return withNumber.length > 0 ? withNumber : await database.searchCustomers(query);
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }

  async getCustomer(id: number): Promise<Customer | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      return await database.customers.get(id);
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }
}
