/*
 * Runs the real `SharedState` together with the `persistState` plugin against a fake HTTP server.
 * The tests dispatch an action, answer its request by hand and then read the store through
 * selectors. They cover failed requests, a restart from the stored copy, and a reset while a
 * request is still open.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { SecureStorageService } from '../secure-storage-service';
import { persistState } from './persist-state';
import { SharedState } from './shared-state';
import { ResetSharedState, SetPosSettings, SetRegisterSettings, SetTaxes } from './shared-state-actions';

const front = { id: 1, name: 'Front' };

/**
 * Resetting the test module gives each call a new store and a new fake server, but `localStorage`
 * survives. A second call within one test therefore acts like a restart of the app.
 */
function start(): { store: Store; server: HttpTestingController } {
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideStore([SharedState], withNgxsPlugin(persistState)),
      { provide: SecureStorageService, useValue: { getItem: () => Promise.resolve(null) } },
    ],
  });
  return { store: TestBed.inject(Store), server: TestBed.inject(HttpTestingController) };
}

describe('SharedState', () => {
  beforeEach(() => localStorage.clear());

  it.each([
    [404, front],
    [500, {}],
  ])('after an answer of %d holds %o', (status, register) => {
    const { store, server } = start();
    store.dispatch(new SetRegisterSettings(1));
    server.expectOne('/api/pos/registers/1').flush(front);

    let completed = false;
    // The flag changes only on completion, so an action that ended with an error would leave it
    // `false`.
    store.dispatch(new SetRegisterSettings(1)).subscribe({ complete: () => (completed = true) });
    server.expectOne('/api/pos/registers/1').flush(null, { status, statusText: 'No' });

    expect(store.selectSnapshot(SharedState.getRegisterDetails)).toEqual(register);
    expect(completed).toBe(true);
  });

  it('keeps the taxes that it knows, whatever the back end answers', () => {
    const { store, server } = start();
    const taxes = [{ id: 1, name: 'VAT', rate: 15 }];
    store.dispatch(new SetTaxes());
    server.expectOne('/api/taxes').flush(taxes);
    store.dispatch(new SetTaxes());
    // The second load fails, so the list expected below can only come from the first answer.
    server.expectOne('/api/taxes').flush(null, { status: 500, statusText: 'No' });
    expect(store.selectSnapshot(SharedState.getTaxes)).toEqual(taxes);
  });

  it('starts from what the last run knew', () => {
    const first = start();
    first.store.dispatch(new SetRegisterSettings(1));
    first.server.expectOne('/api/pos/registers/1').flush(front);

    // No request is answered after this second start. `front` can only come from the copy that
    // `persistState` wrote after the first answer and merged over the defaults on `InitState`.
    expect(start().store.selectSnapshot(SharedState.getRegisterDetails)).toEqual(front);
  });

  it('forgets at sign-out, late answers included', () => {
    const { store, server } = start();
    store.dispatch(new SetPosSettings());
    const request = server.expectOne('/api/pos/settings');
    // The request is still unanswered here. The reset has to cancel it, because a late answer
    // could otherwise fill the state again.
    store.dispatch(new ResetSharedState());

    expect(request.cancelled).toBe(true);
    expect(store.selectSnapshot(SharedState.getPosSettings)).toEqual([]);
  });
});
