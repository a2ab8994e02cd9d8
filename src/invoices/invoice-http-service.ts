import { HttpClient, type HttpContext } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppName, type PaymentMethodType } from '../core/app-constants';
import { address } from '../core/http/address';
import { environment } from '../environments/environment';
import type { LegacyPosInvoice } from '../receipts/record/legacy-pos-invoice';
import type { SaleWithReturns } from './reborn-invoice';

/** Says which invoices to load for the invoice list. If a field is missing, the invoices aren't filtered by it. */
export interface InvoiceQuery {
  readonly invoiceNumber?: string;
  readonly customer?: string;
  readonly searchVariant?: string;
  readonly serialNumber?: string;
  /** The start of the period in which the invoices were created, in the format of `Date.toUTCString`. */
  readonly fromDate?: string;
  /**
   * The end of the period in which the invoices were created: midnight after the last day, in the same format as
   * `fromDate`.
   */
  readonly toDate?: string;
  /**
   * Limits the list to invoices that were paid with one of these payment methods. Contains the methods' IDs, separated
   * by "|".
   */
  readonly payment?: string;
  readonly locationIds?: readonly (number | string)[];
  readonly sellType?: string;
  readonly offset?: number | string;
  readonly limit?: number | string;
}

export interface PaymentMethodRecord {
  readonly id: number;
  readonly name: string;
  readonly type: PaymentMethodType;
}

/** An invoice in the invoice list, as the older of the back end's two APIs sends it. */
export type OlderInvoiceRow = Pick<
  LegacyPosInvoice,
  'id' | 'type' | 'invoiceNumber' | 'createdAt' | 'totalTaxInclusive' | 'Customer' | 'PayableInvoice'
>;

/** An invoice in the invoice list, as the newer of the back end's two APIs sends it. */
export interface InvoiceRow {
  readonly id: number;
  readonly invoiceNumber: number | string;
  readonly createdAt: string;
  readonly total: number;
  readonly isReturn: boolean;
  readonly customerId?: number | null;
  /** The amounts that were paid (type "Credit") or that the customer still owes (type "Debit"). */
  readonly invoicePayments: readonly {
    readonly paymentMethodType: PaymentMethodType;
    readonly type: 'Credit' | 'Debit';
    readonly amount: number;
  }[];
}

/**
 * Sends requests about past invoices to the back end. Requests to `vostaneUrl` go to the newer API, and all others to
 * the older one.
 */
@Service()
export class InvoiceHttpService {
  private readonly http = inject(HttpClient);

  getQueryInvoicesList(query: InvoiceQuery): Observable<{ result: OlderInvoiceRow[]; total: number }> {
    const params = {
      ...searchOf(query),
      payment: query.payment ?? '',
      sellType: query.sellType ?? 'SELL',
      app: AppName.INTERNAL_POS,
      offset: query.offset ?? '0',
      limit: query.limit ?? '10',
    };
    return this.http.get<{ result: OlderInvoiceRow[]; total: number }>('/api/orders/invoices', { params });
  }

  getQueryInvoicesListVostane(
    query: InvoiceQuery,
  ): Observable<{ data: InvoiceRow[]; meta: { total: number } }> {
    const params = {
      ...searchOf(query),
      paymentIds: query.payment ?? '',
      locationIds: query.locationIds?.join(',') ?? '',
      type: query.sellType ?? '',
      source: 'POS',
      offset: query.offset ?? 0,
      limit: query.limit ?? 10,
    };
    return this.http.get<{ data: InvoiceRow[]; meta: { total: number } }>(
      `${environment.vostaneUrl}/invoices`,
      { params },
    );
  }

  getAllPaymentMethods(): Observable<PaymentMethodRecord[]> {
    return this.http.get<PaymentMethodRecord[]>('/api/payment-methods/list');
  }

  getPosInvoiceById(id: number): Observable<LegacyPosInvoice> {
    return this.http.get<LegacyPosInvoice>(address`/api/pos/invoices/${id}`);
  }

  getReturnInvoicesBySaleInvoiceId(id: number): Observable<LegacyPosInvoice[]> {
    return this.http.get<LegacyPosInvoice[]>(address`/api/pos/invoices/return/${id}`);
  }

  getSellAndReturnInvoicesByInvoiceId(id: number): Observable<{ data: SaleWithReturns }> {
    return this.http.get<{ data: SaleWithReturns }>(`${environment.vostaneUrl}/invoices/return`, {
      params: { invoiceId: id },
    });
  }

  /** Tells the back end that a customer has paid some or all of the money that was still owed for a sale. */
  receiveDebit(body: object, newApi: boolean, context?: HttpContext): Observable<unknown> {
    const url = newApi
      ? `${environment.vostaneUrl}/customers/receive-debit`
      : '/api/payments/receive-debit-from-customer';
    return this.http.post(url, body, { context });
  }
}

function searchOf(query: InvoiceQuery) {
  return {
    invoiceNumber: query.invoiceNumber ?? '',
    customer: query.customer ?? '',
    searchVariant: query.searchVariant ?? '',
    serialNumber: query.serialNumber ?? '',
    fromDate: query.fromDate ?? '',
    toDate: query.toDate ?? '',
  };
}
