import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';

/** Where all customers can be downloaded. */
export interface CustomerSnapshotAddress {
  readonly url: string;
  /** the marker to ask for changes with */
  readonly last: string;
  /** present instead when the file couldn't be made */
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

  /** The changes since a marker, as they came: there may be many. */
  getCustomerChanges(time: string): Observable<ArrayBuffer> {
    return this.http.get('/api/offline-data/customers', {
      params: { time },
      responseType: 'arraybuffer',
      context: inBackground(),
    });
  }
}
