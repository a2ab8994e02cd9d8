import { Service } from '@angular/core';
import { messageOf } from '../../core/message-of';
import type { Customer } from '../../customers/customer';
import { LocalDatabase } from '../database/local-database';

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

  /** Up to ten, by id. Every customer may have to be looked at, so the worker does it. */
  async findCustomers(query: string): Promise<Customer[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      return await database.search('customers', query);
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
