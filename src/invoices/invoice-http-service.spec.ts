/*
 * Compares the exact query string of both invoice list requests, captured by Angular's HTTP
 * testing back end, so a renamed, reordered or dropped parameter fails the test.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { expect, it } from 'vitest';
import { environment } from '../environments/environment';
import { InvoiceHttpService, type InvoiceQuery } from './invoice-http-service';

/**
 * Fields left out here make the defaults visible, such as `limit=10`. The "|" is sent as `%7C`,
 * but the comma joining 7 and 9 stays unencoded.
 */
const query: InvoiceQuery = { customer: 'Noura', payment: '3|4', locationIds: [7, 9] };

it.each([
  {
    family: 'older',
    ask: (invoices: InvoiceHttpService): Observable<unknown> => invoices.getQueryInvoicesList(query),
    path: '/api/orders/invoices',
    sent: 'invoiceNumber=&customer=Noura&searchVariant=&serialNumber=&fromDate=&toDate=&payment=3%7C4&sellType=SELL&app=new%20POS&offset=0&limit=10',
  },
  {
    family: 'newer',
    ask: (invoices: InvoiceHttpService): Observable<unknown> => invoices.getQueryInvoicesListVostane(query),
    path: `${environment.vostaneUrl}/invoices`,
    sent: 'invoiceNumber=&customer=Noura&searchVariant=&serialNumber=&fromDate=&toDate=&paymentIds=3%7C4&locationIds=7,9&type=&source=POS&offset=0&limit=10',
  },
])('sends all invoice filters to the $family API, including the empty ones', ({ ask, path, sent }) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  // `HttpClient` sends nothing until it is subscribed to, so `expectOne` would otherwise find no
  // request.
  ask(TestBed.inject(InvoiceHttpService)).subscribe();
  // `url` excludes the parameters, so it can equal the bare path. `expectOne` throws unless
  // exactly one request matches.
  const { request } = TestBed.inject(HttpTestingController).expectOne(({ url }) => url === path);
  expect(request.params.toString()).toBe(sent);
});
