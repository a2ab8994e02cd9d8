/*
 * Drives the state through a real store: tests dispatch actions and read the result through the
 * selectors. Online tests answer the requests by hand, which lets them control whether an answer
 * comes before or after the next action. The offline test fills the database on the device instead
 * and waits for each dispatch. Together they cover which search wins, what a failure leaves behind
 * and what signing out stops.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { TaxationType } from '../../../core/app-constants';
import { SessionEvents } from '../../../core/session/session-events';
import { persistState } from '../../../state/persist-state';
import { SharedState } from '../../../state/shared-state';
import { ResetSharedState } from '../../../state/shared-state-actions';
import { LocalKey } from '../../../core/storage/storage-keys';
import { providePlatform } from '../../../platform/platform';
import { DashboardState } from './dashboard-state';
import { GetAllProductByIds, GetAllSearchProduct, setAllStoreUsers } from './dashboard-state-actions';
import { LocalDatabase } from '../../database/local-database';
import { HERE, offlineVariant, productVariant } from '../variants/variant-test-data';

const inclusive = { sellTaxStatus: TaxationType.INCLUSIVE };
const search = (query: string) =>
  new GetAllSearchProduct({ query, limit: 15, offset: 0, location: HERE }, inclusive, []);

describe('DashboardState', () => {
  let store: Store;
  let server: HttpTestingController;
  // Gives the SKUs in the order of the state, or `undefined` if the last search failed, so one
  // comparison covers both content and order.
  const products = () => store.selectSnapshot(DashboardState.avialableAllProducts)?.map(({ sku }) => sku);

  beforeEach(() => {
    // Storage is emptied before the store is created, because the store is set up with a plugin
    // that persists state.
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideStore([SharedState, DashboardState], withNgxsPlugin(persistState)),
        provideTranslateService(),
        provideIonicAngular(),
        providePlatform(),
      ],
    });
    store = TestBed.inject(Store);
    server = TestBed.inject(HttpTestingController);
    // Vitest runs the returned function after each test, so the stubbed network state doesn't
    // reach the next one.
    return () => vi.restoreAllMocks();
  });

  // These texts have characters that mean something else in a URL. An unescaped "&" would end the
  // parameter early, and an unescaped "+" would be read as a space.
  it.each(['A&B/1 x', '50%', '+', 'تمر'])('asks the back end for %s as it was typed', (query) => {
    store.dispatch(search(query));
    const { request } = server.expectOne(({ method }) => method === 'GET');
    // Reading the parameter back decodes it, so the comparison is with the typed text. The base
    // address is needed only because the request's URL is relative.
    expect(new URL(request.urlWithParams, 'http://till').searchParams.get('query')).toBe(query);
  });

  it('shows a whole code’s variant alone, and only the latest search', () => {
    const found = [productVariant(112), productVariant(12, { barCode: '628' }), productVariant(13)];
    // The "&" behind the query makes the match exact, so a request for "1" isn't confused with one
    // for a longer text that begins with "1".
    const answer = (query: string) => server.expectOne(({ url }) => url.includes(`query=${query}&`));

    store.dispatch(search('1'));
    const older = answer('1');
    store.dispatch(search('628'));
    // The second dispatch has ended the first request, so its answer can no longer overwrite the
    // newer result.
    expect(older.cancelled).toBe(true);
    // The back end returns all three variants, but "628" is the whole barcode of variant 12, so
    // that one is kept alone.
    answer('628').flush(found);
    expect(products()).toEqual(['12']);

    store.dispatch(search('Var'));
    // "Var" equals no barcode or SKU, so the same answer is kept in full.
    answer('Var').flush(found);
    expect(products()).toEqual(['112', '12', '13']);
    // Search results stay in memory and aren't written to the saved state.
    expect(localStorage.getItem('@@STATE')).not.toContain('112');

    store.dispatch(search('x'));
    answer('x').flush(null, { status: 500, statusText: 'No' });
    // A failed search clears the earlier result, so products found for another text don't stay on
    // the screen.
    expect(products()).toBeUndefined();
  });

  it('searches and opens products on the device while offline', async () => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    localStorage.setItem(LocalKey.userSchema, JSON.stringify('dashboard-state'));
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    // Clearing `localStorage` doesn't empty the database, so rows from an earlier run are removed
    // here.
    await variants.clear();
    await variants.bulkPut([offlineVariant(12), offlineVariant(112), offlineVariant(7)]);

    await firstValueFrom(store.dispatch(search('12')));
    // Both variants stay, although "12" is a whole SKU. Only the search in the back end narrows
    // the result to an exact match.
    expect(products()).toEqual(['12', '112']);

    await firstValueFrom(store.dispatch(new GetAllProductByIds([7], true)));
    expect(store.selectSnapshot(DashboardState.getAllAvailableProductsById)).toMatchObject({
      name: 'Product 7',
      ProductVariants: [{ sku: '7' }],
    });
  });

  it('keeps the users it knows until others arrive', () => {
    const users = [{ id: 1, name: 'Huda', status: 'Active' }];
    const known = () => store.selectSnapshot(DashboardState.getAllStoreUsers);

    store.dispatch(new setAllStoreUsers());
    server.expectOne('/api/settings/users').flush(users);
    expect(known()).toEqual(users);

    store.dispatch(new setAllStoreUsers());
    // A lost connection leaves the list as it was.
    server.expectOne('/api/settings/users').error(new ProgressEvent('error'));
    expect(known()).toEqual(users);

    store.dispatch(new setAllStoreUsers());
    // The sign-out comes before the reset. It cancels the running request, which could otherwise
    // fill the list again after the reset.
    TestBed.inject(SessionEvents).signedOut.next();
    store.dispatch(new ResetSharedState());
    expect(server.expectOne('/api/settings/users').cancelled).toBe(true);
    expect(known()).toEqual([]);
  });
});
