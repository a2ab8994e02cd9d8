import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';

/** The back end's response to a request for all customers: the URL of a file that contains them. */
export interface CustomerSnapshotAddress {
  readonly url: string;
  /** Pass this value to `getCustomerChanges` to get all changes since the file with the customers was created. */
  readonly last: string;
  /** Set if the back end couldn't create the file with the customers. Don't use `url` in this case. */
  readonly error?: unknown;
}

@Service()
export class OfflineCustomerService {
  private readonly http = inject(HttpClient);

  getOfflineCustomers(): Observable<CustomerSnapshotAddress> {
    return this.http.get<CustomerSnapshotAddress>('/api/offline-data/customers', { context: inBackground() });
  }

  getOfflineJSONData(url: string): Observable<Blob> {
    return this.http.get(url, { responseType: 'blob', context: inBackground() });
  }

  /**
   * Requests the customers that have changed since the previous request. `time` is the value of `last` in the response
   * to that request. Returns bytes, because the response can be long, and a worker parses it in the background.
   */
  getCustomerChanges(time: string): Observable<ArrayBuffer> {
    return this.http.get('/api/offline-data/customers', {
      params: { time },
      responseType: 'arraybuffer',
      context: inBackground(),
    });
  }
}
