import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import { environment } from '../environments/environment';

/** The invoice numbers that a register gave out offline during one shift, oldest first. */
export interface InvoiceNumberSyncRequest {
  readonly invoiceNumbers: readonly string[];
  readonly shiftId: number;
}

/** What the newer back end offers to a till that sold offline, and its returns. */
@Service()
export class PosRebornApiService {
  private readonly http = inject(HttpClient);

  /** Base address of the newer back end, without a trailing "/". */
  readonly vostaneUrl = environment.vostaneUrl;

  syncOfflineInvoiceNumbers(request: InvoiceNumberSyncRequest): Observable<unknown> {
    return this.http.post(`${this.vostaneUrl}/invoices/numbers/sync`, request, { context: inBackground() });
  }

  /** Uploads up to five sales. The answer says of each, in the same order, whether it was accepted. */
  syncOfflineInvoices(sales: readonly object[]): Observable<boolean[]> {
    return this.http.post<boolean[]>(`${this.vostaneUrl}/invoices/sync`, sales, { context: inBackground() });
  }

  return(body: object, context?: HttpContext): Observable<unknown> {
    return this.http.post(`${this.vostaneUrl}/pos/return`, body, { context });
  }
}
