import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';

/** The back end's answer to a request for all customers: the URL of a file that contains them. */
export interface CustomerSnapshotAddress {
  readonly url: string;
  /** Pass this value to the next request to get all changes since this file was created. */
  readonly last: string;
  /** Set instead of `url` if the back end couldn't create the file. */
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
   * Requests the customers that have changed since `time`, which is the value of `last` in the previous answer. There
   * may be many of them, so they are returned as bytes, and a worker parses them in the background.
   */
  getCustomerChanges(time: string): Observable<ArrayBuffer> {
    return this.http.get('/api/offline-data/customers', {
      params: { time },
      responseType: 'arraybuffer',
      context: inBackground(),
    });
  }
}
