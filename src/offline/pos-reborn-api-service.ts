import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { inBackground } from '../core/http/back-end-request';
import { environment } from '../environments/environment';

/** The invoice numbers that a register has used offline during one shift, the oldest first. */
export interface InvoiceNumberSyncRequest {
  readonly invoiceNumbers: readonly string[];
  readonly shiftId: number;
}

/** Sends offline sales and product returns to the newer of the back end's two APIs. */
@Service()
export class PosRebornApiService {
  private readonly http = inject(HttpClient);

  /** The base URL of the back end's newer API, without a slash at the end. */
  readonly vostaneUrl = environment.vostaneUrl;

  syncOfflineInvoiceNumbers(request: InvoiceNumberSyncRequest): Observable<unknown> {
    return this.http.post(`${this.vostaneUrl}/invoices/numbers/sync`, request, { context: inBackground() });
  }

  /**
   * Uploads up to five sales. The response contains a value for each sale, in the same order: `true` if the back end
   * has accepted the sale.
   */
  syncOfflineInvoices(sales: readonly object[]): Observable<boolean[]> {
    return this.http.post<boolean[]>(`${this.vostaneUrl}/invoices/sync`, sales, { context: inBackground() });
  }

  return(body: object, context?: HttpContext): Observable<unknown> {
    return this.http.post(`${this.vostaneUrl}/pos/return`, body, { context });
  }
}
