import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { defer, map, type Observable } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { address } from '../core/http/address';
import { ApiFamily } from '../core/session/api-family';
import { toWesternDigits } from '../core/text/to-western-digits';
import type { Customer } from '../offline/customers/customer';
import { CustomerCacheService, type CustomerSearchResult } from '../offline/customers/customer-cache-service';
import { nationalNumber, nationalPrefix } from '../offline/customers/national-number';
import { PosRebornApiService } from '../offline/pos-reborn-api-service';
import { type NewCustomer, newerCustomerRequest } from './new-customer';

export interface CustomerQuery {
  /** The search text: a part of a name, code or phone number. Without a search text, all customers are found. */
  readonly query?: string;
  readonly limit: number;
  readonly offset: number;
}

type CustomerId = Pick<Customer, 'id'>;

/**
 * The number of customers to load when searching for a phone number. One customer isn't enough: the back end also finds
 * the number in other fields, so the first result may be the wrong customer.
 */
const MAX_WITH_NUMBER = 10;

/**
 * Finds and adds customers. Some users need the older API of the back end, and others need the newer API, so this
 * service supports both. Searching also works offline.
 */
@Service()
export class CustomerService {
  private readonly http = inject(HttpClient);
  private readonly apiFamily = inject(ApiFamily);
  private readonly connection = inject(OnlineOfflineService);
  private readonly device = inject(CustomerCacheService);
  private readonly newerUrl = `${inject(PosRebornApiService).vostaneUrl}/customers`;

  getCustomers({ query = '', limit, offset }: CustomerQuery): Observable<CustomerSearchResult> {
    return defer(() => {
      const text = toStoredFormat(query);
      if (!this.connection.isOnline) return this.device.searchCustomers(text);
      const params = { query: text, limit, offset };
      if (!this.isNewer) return this.http.get<CustomerSearchResult>('/api/customers', { params });
      return this.http
        .get<{ data: Customer[]; meta: { total: number } }>(this.newerUrl, { params })
        .pipe(map(({ data, meta }) => ({ result: data, total: meta.total })));
    });
  }

  /** Emits the customer who has this code, or `null` if the code is free. */
  getCustomerByCode(code: string): Observable<CustomerId | null> {
    return this.isNewer
      ? this.http
          .get<{ data: Customer['id'] | null }>(`${this.newerUrl}/validate`, { params: { code } })
          .pipe(map(({ data }) => (data ? { id: data } : null)))
      : this.http.get<CustomerId | null>(address`/api/customers/getByCode/${code}`);
  }

  /**
   * Emits the customer who has this phone number, or `null` if no customer has it. The number may be stored in another
   * format, for example with the country code.
   */
  getCustomerByMobile(mobileNumber: string): Observable<CustomerId | null> {
    const common = (number?: string | null) => nationalNumber(number ?? '') ?? number;
    return this.getCustomers({ query: mobileNumber, limit: MAX_WITH_NUMBER, offset: 0 }).pipe(
      map(
        ({ result = [] }) =>
          result.find((customer) => common(customer.mobileNumber) === common(mobileNumber)) ?? null,
      ),
    );
  }

  autoGenerateCustomerCode(): Observable<{ readonly code: string }> {
    return this.isNewer
      ? this.http
          .get<{ data: string }>(`${this.newerUrl}/next-code`)
          .pipe(map(({ data }) => ({ code: data })))
      : this.http.get<{ code: string }>('/api/customers/nextCode');
  }

  createCustomer(customer: NewCustomer): Observable<{ readonly customer: Customer }> {
    return this.isNewer
      ? this.http
          .post<{ data: Customer }>(this.newerUrl, newerCustomerRequest(customer))
          .pipe(map(({ data }) => ({ customer: data })))
      : this.http.post<{ customer: Customer }>('/api/customers', customer);
  }

  private get isNewer(): boolean {
    return this.apiFamily.isNewer;
  }
}

/**
 * Converts the search text to the format in which the back end stores names, codes and phone numbers. Otherwise, the
 * back end wouldn't find a phone number that is typed with Arabic digits or with the country code.
 */
function toStoredFormat(query: string): string {
  const text = toWesternDigits(query.trim());
  return nationalNumber(text) ?? nationalPrefix(text) ?? text;
}
