import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { address } from '../core/http/address';
import { toWesternDigits } from '../core/text/to-western-digits';
import type { Quotation, QuotationCreatePayload } from './quotation';

/**
 * The filter for the list of quotations. Dates have the format "2024-03-05". A date range includes its first and last
 * day.
 */
export interface QuotationQuery {
  readonly customerName?: string;
  /** The name of the user who created the quotation. */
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

/**
 * Loads quotations from the back end and creates new ones there. Quotations aren't stored on the device, so all methods
 * need a network.
 */
@Service()
export class QuotationService {
  private readonly http = inject(HttpClient);

  getQuote(id: number): Observable<Quotation> {
    return this.http.get<Quotation>(address`/api/quotations/${id}`);
  }

  addQuotation(quotation: QuotationCreatePayload): Observable<Pick<Quotation, 'id'>> {
    return this.http.post<Pick<Quotation, 'id'>>('/api/quotations', quotation);
  }

  /** Returns one page of quotations, newest first. */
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

  /** Returns the users whom the quotation filter offers in the field "Created by". */
  getQuoteDropdownLists(): Observable<readonly QuotationUser[]> {
    return this.http.get<QuotationUser[]>('/api/users-dropdownlist');
  }
}
