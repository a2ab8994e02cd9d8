import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../../core/http/back-end-request';

/**
 * Uploads offline sales through the back end's older API. Also loads the most recent invoice number and payment number,
 * so that the device can continue the numbering offline.
 */
@Service()
export class OfflineInvoiceService {
  private readonly http = inject(HttpClient);

  /**
   * Uploads sales that were made offline. The response contains a value for each sale, in the same order: `true` if the
   * back end has accepted the sale.
   */
  syncOfflineInvoices(invoices: readonly object[]): Observable<boolean[]> {
    return this.http.post<boolean[]>('/api/pos-service/invoices', invoices, { context: inBackground() });
  }

  getLastInvoiceNumber(): Observable<number> {
    return this.http.get<number>('/api/pos/invoices/lastInvoiceNumber/Sell', { context: inBackground() });
  }

  getLastPaymentNumber(): Observable<number> {
    return this.http.get<number>('/api/payments/last-number', { context: inBackground() });
  }
}
