/*
 * Runs the real NGXS store against a fake HTTP back end and follows the list of users through
 * three requests in a row. The first succeeds and fills the list, the second fails and leaves it
 * alone, and the third is still open when the session ends. The steps share one store, so each
 * relies on the list that the previous one left behind.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { SessionEvents } from '../../core/session/session-events';
import { providePlatform } from '../../platform/platform';
import { persistState } from '../../state/persist-state';
import { SharedState } from '../../state/shared-state';
import { ResetSharedState } from '../../state/shared-state-actions';
import { DashboardState } from './dashboard-state';
import { setAllStoreUsers } from './dashboard-state-actions';

describe('the shop’s users can be selected as salesmen', () => {
  let store: Store;
  let server: HttpTestingController;

  beforeEach(() => {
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
  });

  it('keeps the list of the shop’s users until the sign-out, even if loading it again fails', () => {
    const users = [{ id: 1, name: 'Huda', status: 'Active' }];
    const known = () => store.selectSnapshot(DashboardState.getAllStoreUsers);

    store.dispatch(new setAllStoreUsers());
    server.expectOne('/api/settings/users').flush(users);
    expect(known()).toEqual(users);

    store.dispatch(new setAllStoreUsers());
    server.expectOne('/api/settings/users').error(new ProgressEvent('error'));
    expect(known()).toEqual(users);

    // This request stays unanswered, so that the sign-out meets it in flight. `takeUntil` then
    // unsubscribes, which makes `HttpClient` cancel the request, so a late answer can't refill the
    // list.
    store.dispatch(new setAllStoreUsers());
    TestBed.inject(SessionEvents).signedOut.next();
    // The sign-out event only stops the request. This action empties the list.
    store.dispatch(new ResetSharedState());
    expect(server.expectOne('/api/settings/users').cancelled).toBe(true);
    expect(known()).toEqual([]);
  });
});
