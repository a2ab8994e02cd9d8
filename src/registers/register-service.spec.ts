/*
 * Checks the requests that `RegisterService` builds, against a fake HTTP back end, so nothing goes
 * over the network. Each row of the table pairs an expected request with a call on the service
 * and, where there is one, the expected body. A fresh service with a loaded user is set up before
 * each row, because that user's data influences the URL of `getRegister`.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { RegisterService, type SaleBody } from './register-service';

describe('RegisterService', () => {
  let registers: RegisterService;
  let server: HttpTestingController;

  beforeEach(async () => {
    // `nearpayMerchantId` is what makes `getRegister` append `?showSoftPos=true`, which one row
    // expects.
    const user = JSON.stringify({ id: 3, nearpayMerchantId: 'm-1' });
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: SecureStorageService, useValue: { getItem: () => Promise.resolve(user) } },
      ],
    });
    registers = TestBed.inject(RegisterService);
    // Must finish before a row runs: `getRegister` reads the user synchronously.
    await registers.updateUserData();
    server = TestBed.inject(HttpTestingController);
  });

  // A function, not a shared object, because `sell` changes the sale it is given.
  const sale = (): SaleBody => ({ completionDate: '2030-01-01' });
  const timezoneOffset = String(new Date(0).getTimezoneOffset());

  // Values with reserved characters show the encoding: `A B/1` must arrive as `A%20B%2F1`, so that
  // its slash doesn't split the path.
  it.each<[string, (service: RegisterService) => Observable<unknown>, unknown?]>([
    [
      'PUT /api/pos-service/registers/7/selling-session',
      (service) =>
        service.bookRegisterSellingSession({ registerId: 7, token: 't', forceBooking: true, userId: 3 }),
      { token: 't', forceBooking: true, userId: 3 },
    ],
    [
      'DELETE /api/pos-service/registers/7/selling-session',
      (service) => service.unRegisterSellingSession(3, 7),
      { userId: 3 },
    ],
    ['GET /api/pos/registers/7?showSoftPos=true', (service) => service.getRegister(7)],
    ['GET /api/pos/locations/1/scanner/A%20B%2F1', (service) => service.getVariantByScannerCode('A B/1', 1)],
    [
      'GET /api/pos/locations/1/variants?query=50%25%20%26%2B&limit=5&offset=0',
      (service) => service.searchVariants({ query: '50% &+', limit: 5, offset: 0, location: 1 }),
    ],
    [
      'POST /api/pos/registers/7/sell',
      (service) => service.sell(7, sale()),
      { completionDate: '2030-01-01', timezoneOffset },
    ],
    ['POST /api/vostane/pos/sell', (service) => service.sell(7, sale(), true), { timezoneOffset }],
  ])('sends a request with the correct method, URL and body: %s', (request, send, body = null) => {
    // `HttpClient` sends nothing until somebody subscribes.
    send(registers).subscribe();
    const { request: sent } = server.expectOne(() => true);
    expect(`${sent.method} ${sent.urlWithParams}`).toBe(request);
    expect(sent.body).toEqual(body);
  });
});
