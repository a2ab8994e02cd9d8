import { Service } from '@angular/core';
import { messageOf } from '../../core/messages/message-of';
import { LocalDatabase } from '../database/local-database';
import type { Customer } from './customer';
import { findByPhoneNumber } from './search-customers';

/**
 * Stores and finds customers on the device. Errors are only logged and not thrown. A search that fails returns
 * `undefined`.
 */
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

  /**
   * Finds up to ten customers. First looks for `query` as a complete phone number. If no customer has this number,
   * finds customers whose name, code or phone number contains `query`.
   */
  async findCustomers(query: string): Promise<Customer[] | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      const withNumber = await findByPhoneNumber(database.customers, query);
      return withNumber.length > 0 ? withNumber : await database.searchCustomers(query);
    } catch (error) {
      console.error('The search for customers on this device failed.', error);
      return undefined;
    }
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  async getCustomer(id: number): Promise<Customer | undefined> {
    try {
      const database = await LocalDatabase.getDB();
      return await database.customers.get(id);
    } catch (error) {
      console.error('A customer could not be read from this device.', error);
      return undefined;
    }
  }
}
