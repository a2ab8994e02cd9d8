import { inject, Service } from '@angular/core';
import { exhaustMap, type Subscription, timer } from 'rxjs';
import { OfflineConfigKey } from '../../core/app-constants';
import { SessionEvents } from '../../core/session-events';
import type { Customer } from '../../customers/customer';
import { environment } from '../../environments/environment';
import { CustomerStoreService } from './customer-store-service';
import { type MerchantRun, MerchantRuns, reportSyncFailure } from '../merchant-run';
import { OfflineCustomerService } from './offline-customer-service';
import { OnlineOfflineService } from '../online-offline-service';

export interface CustomerSearchResult {
  readonly result: readonly Customer[] | undefined;
  /** missing offline */
  readonly total?: number;
}

/** Keeps the merchant's customers on the device. */
@Service()
export class CustomerCacheService {
  private readonly connection = inject(OnlineOfflineService);
  private readonly backEnd = inject(OfflineCustomerService);
  private readonly customers = inject(CustomerStoreService);
  private readonly runs = inject(MerchantRuns);
  private customerSubscription: Subscription | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.customerSubscription?.unsubscribe());
  }

  /** Syncs now and then every hour, until the next call or the next merchant. */
  fetchCustomersOnInterval(): void {
    this.customerSubscription?.unsubscribe();
    let run: Promise<MerchantRun> | undefined;
    this.customerSubscription = timer(0, environment.offline_intervals.customer)
      .pipe(
        exhaustMap(() =>
          (run ??= this.runs.begin())
            .then((begun) => begun.alone('customers', () => this.sync(begun)))
            .catch(reportSyncFailure),
        ),
      )
      .subscribe();
  }

  async searchCustomers(query: string): Promise<CustomerSearchResult> {
    return { result: await this.customers.findCustomers(query) };
  }

  /** Remembers customers that were found online. */
  async pushToOfflineCustomers<Found extends readonly Customer[]>(customers: Found): Promise<Found> {
    await this.customers.putCustomers(customers);
    return customers;
  }

  private async sync(run: MerchantRun): Promise<void> {
    if (!this.connection.isOnline) return;
    const marker = await run.database.config.get(OfflineConfigKey.CUSTOMER_LAST_TIME);
    if (marker) {
      const changes = await run.ask(this.backEnd.getCustomerChanges(marker.value as string));
      await run.database.storeAnswer(changes, { name: 'customerChanges' }).stored;
    } else {
      await this.loadAll(run);
    }
  }

  private async loadAll(run: MerchantRun): Promise<void> {
    const { error, last, url } = await run.ask(this.backEnd.getOfflineCustomers());
    if (error) {
      console.error('failed to fetch customers due to:', error);
      return;
    }
    const file = await run.ask(this.connection.getOfflineJSONData(url));
    await run.database.storeAnswer(await file.arrayBuffer(), { name: 'customers', last }).stored;
  }
}
