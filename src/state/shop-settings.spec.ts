/*
 * Tests what `ShopSettings` returns when requests fail, answers are incomplete or the register
 * changes, with the real `SharedState` and a fake HTTP back end. The saving plugin isn't
 * installed, so the last known settings come from earlier answers in the same test, and
 * `localStorage` supplies the ID of the chosen register. A test starts a call, answers its request
 * through `server` and only then awaits the result, because the promise can't settle before the
 * answer.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStore } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { TaxationType } from '../core/app-constants';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey } from '../core/storage/storage-keys';
import { SharedState } from './shared-state';
import { ShopSettings } from './shop-settings';

describe('ShopSettings', () => {
  let settings: ShopSettings;
  let server: HttpTestingController;

  beforeEach(() => {
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideStore([SharedState]),
        { provide: SecureStorageService, useValue: { getItem: () => Promise.resolve(null) } },
      ],
    });
    settings = TestBed.inject(ShopSettings);
    server = TestBed.inject(HttpTestingController);
  });

  it('returns the loaded settings, or the last known settings if the request fails', async () => {
    const vat = { id: 1, name: 'VAT' };
    // With `true`, the call settles without a request and returns what the state holds, here the
    // default.
    expect(await settings.get('Taxes', true)).toEqual([]);

    const loaded = settings.get('Taxes');
    server.expectOne('/api/taxes').flush([vat]);
    expect(await loaded).toEqual([vat]);

    const unreachable = settings.get('Taxes');
    server.expectOne('/api/taxes').error(new ProgressEvent('error'));
    expect(await unreachable).toEqual([vat]);

    const refused = settings.get('Taxes');
    // A 500 empties some parts of the state, but `Taxes` is one of those that are kept on failure.
    server.expectOne('/api/taxes').flush(null, { status: 500, statusText: 'No' });
    expect(await refused).toEqual([vat]);
  });

  it('if the back end’s answer doesn’t say whether prices include tax, the app keeps its previous setting', async () => {
    const { EXCLUSIVE, INCLUSIVE } = TaxationType;
    const load = (answer: object | null) => {
      const loaded = Promise.all([settings.get('priceConfiguration'), settings.get('taxConfiguration')]);
      const status = answer ? { status: 200, statusText: 'OK' } : { status: 204, statusText: 'No Content' };
      // Both settings come from this one request: `expectOne` would fail if each of the two calls
      // sent its own.
      server.expectOne('/api/taxes/configuration').flush(answer, status);
      return loaded;
    };
    expect(await settings.arePricesKnown()).toBe(false);
    expect(await load(null)).toMatchObject([{ sellTaxStatus: EXCLUSIVE }, { sellTaxation: EXCLUSIVE }]);
    expect(await settings.arePricesKnown()).toBe(true);

    const configuration = { taxId: 1, sellTaxation: INCLUSIVE, costTaxation: EXCLUSIVE };
    const known = await load(configuration);
    expect(known).toMatchObject([{ defaultTaxRate: 1, sellTaxStatus: INCLUSIVE }, configuration]);
    // None of these answers says whether prices include tax, so the known values win over
    // everything that was sent: after `{ taxId: 2 }`, `defaultTaxRate` is still 1.
    for (const stray of [null, {}, { taxId: 2 }]) expect(await load(stray)).toEqual(known);
  });

  it('a refresh of the settings returns `false` if some of them couldn’t be loaded', async () => {
    localStorage.setItem(LocalKey.registerId, '7');
    const refresh = (failing?: string) => {
      const isAnswered = settings.refresh();
      // `match` also takes the requests it returns off the list of open ones, so the next refresh
      // starts with none left over. An empty list counts as a successful answer.
      for (const request of server.match(() => true)) {
        if (request.request.url === failing) request.error(new ProgressEvent('error'));
        else request.flush([]);
      }
      return isAnswered;
    };
    expect(await refresh()).toBe(true);
    for (const url of ['/api/taxes', '/api/pos/registers/7']) expect(await refresh(url)).toBe(false);
    expect(await refresh()).toBe(true);
  });

  it('after a switch to another register, the app never uses the old one’s data, even if the new data can’t be loaded', async () => {
    localStorage.setItem(LocalKey.registerId, '7');
    const loaded = settings.register();
    server.expectOne('/api/pos/registers/7').flush({ id: 7 });
    expect(await loaded).toEqual({ id: 7 });

    localStorage.setItem(LocalKey.registerId, '8');
    const unreachable = settings.register();
    server.expectOne('/api/pos/registers/8').error(new ProgressEvent('error'));
    // After a failed load, `SharedState` by itself keeps the previous register, so the empty
    // object shows that register 7 isn't passed off as register 8.
    expect(await unreachable).toEqual({});
  });
});
