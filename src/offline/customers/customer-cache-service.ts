import { inject, Service } from '@angular/core';
import { OfflineConfigKey } from '../../core/app-constants';
import { environment } from '../../environments/environment';
import { BackgroundSync } from '../background-sync';
import type { MerchantRun } from '../merchant-run';
import type { Customer } from './customer';
import { CustomerStoreService } from './customer-store-service';
import { OfflineCustomerService } from './offline-customer-service';

export interface CustomerSearchResult {
  readonly result: readonly Customer[] | undefined;
  /**
   * The number of all matching customers. `result` may contain only some of them, because the back end sends the
   * customers in pages. `undefined` if the customers were found on the device.
   */
  readonly total?: number;
}

/** Keeps a copy of the merchant's customers on the device, so that the cashier can also find them offline. */
@Service()
export class CustomerCacheService {
  private readonly backEnd = inject(OfflineCustomerService);
  private readonly customers = inject(CustomerStoreService);
  private readonly customerSync = new BackgroundSync(
    'customers',
    environment.offline_intervals.customer,
    (run) => this.sync(run),
  );

  /** Syncs the customers immediately, and again every hour until the merchant signs out. */
  fetchCustomersOnInterval(): void {
    void this.customerSync.start();
  }

  async searchCustomers(query: string): Promise<CustomerSearchResult> {
    return { result: await this.customers.findCustomers(query) };
  }

  /** Stores customers that were found online, so that they can also be found offline. */
  async pushToOfflineCustomers<Found extends readonly Customer[]>(customers: Found): Promise<Found> {
    await this.customers.putCustomers(customers);
    return customers;
  }

  private async sync(run: MerchantRun): Promise<void> {
    const marker = await run.database.config.get(OfflineConfigKey.CUSTOMER_LAST_TIME);
    if (marker) {
      const changes = await run.request(this.backEnd.getCustomerChanges(marker.value as string));
      await run.database.storeAnswer(changes, { name: 'customerChanges' }).stored;
    } else {
      await this.loadAll(run);
    }
  }

  private async loadAll(run: MerchantRun): Promise<void> {
    const { error, last, url } = await run.request(this.backEnd.getOfflineCustomers());
    if (error) {
      console.error('failed to fetch customers due to:', error);
      return;
    }
    const file = await run.request(this.backEnd.getOfflineJSONData(url));
    await run.database.storeAnswer(await file.arrayBuffer(), { name: 'customers', last }).stored;
  }
}
