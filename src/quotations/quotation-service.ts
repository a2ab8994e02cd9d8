import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { address } from '../core/http/address';
import { toWesternDigits } from '../core/text/to-western-digits';
import type { Quotation, QuotationCreatePayload } from './quotation';

/** What the list is narrowed to; days are written "2024-03-05", and both ends of a range count. */
export interface QuotationQuery {
  readonly customerName?: string;
  /** who wrote it */
  readonly createdBy?: string;
  readonly location?: number;
  readonly expiryDateFromDate?: string;
  readonly expiryDateToDate?: string;
  readonly issueDateFromDate?: string;
  readonly issueDateToDate?: string;
}

export interface QuotationUser {
  readonly id: number;
  readonly name: string;
}

export const QUOTATIONS_PER_PAGE = 10;

/** The back end’s quotations. The device keeps none: everything here needs the network. */
@Service()
export class QuotationService {
  private readonly http = inject(HttpClient);

  getQuote(id: number): Observable<Quotation> {
    return this.http.get<Quotation>(address`/api/quotations/${id}`);
  }

  addQuotation(quotation: QuotationCreatePayload): Observable<Pick<Quotation, 'id'>> {
    return this.http.post<Pick<Quotation, 'id'>>('/api/quotations', quotation);
  }

  /** The newest first. */
  getQuotationData(offset: number, search: string, filter: QuotationQuery): Observable<readonly Quotation[]> {
    const params = {
      offset,
      limit: QUOTATIONS_PER_PAGE,
      sortBy: '{"createdAt":"desc"}',
      search: toWesternDigits(search),
      customerName: filter.customerName ?? '',
      issuerName: filter.createdBy ?? '',
      location: filter.location ?? '',
      expiryDateFromDate: filter.expiryDateFromDate ?? '',
      expiryDateToDate: filter.expiryDateToDate ?? '',
      issueDateFromDate: filter.issueDateFromDate ?? '',
      issueDateToDate: filter.issueDateToDate ?? '',
    };
    return this.http
      .get<{ result: Quotation[] }>('/api/quotations', { params })
      .pipe(map(({ result }) => result));
  }

  /** Who may have written a quotation. */
  getQuoteDropdownLists(): Observable<readonly QuotationUser[]> {
    return this.http.get<QuotationUser[]>('/api/users-dropdownlist');
  }
}
