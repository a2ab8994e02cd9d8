import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { persistState } from './persist-state';
import { SharedState } from './shared-state';
import { ResetSharedState, SetPosSettings, SetRegisterSettings, SetTaxes } from './shared-state-actions';

const front = { id: 1, name: 'Front' };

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
    store.dispatch(new SetRegisterSettings(1)).subscribe({ complete: () => (completed = true) });
    server.expectOne('/api/pos/registers/1').flush(null, { status, statusText: 'No' });

    expect(store.selectSnapshot(SharedState.getRegisterDetails)).toEqual(register);
    expect(completed).toBe(true);
  });

  it('keeps the taxes, also when the back end fails', () => {
    const { store, server } = start();
    for (const answer of [
      { status: 200, statusText: 'OK' },
      { status: 500, statusText: 'No' },
    ]) {
      store.dispatch(new SetTaxes());
      server.expectOne('/api/taxes').flush([{ id: 1, rate: 15 }], answer);
    }
    expect(store.selectSnapshot(SharedState.getTaxes)).toEqual([{ id: 1, rate: 15 }]);
  });

  it('starts without what the last run knew where that was cut off', () => {
    localStorage.setItem('@@STATE', '{"SharedStateModel":{"register":{"id"');
    expect(start().store.selectSnapshot(SharedState.getRegisterDetails)).toEqual({});
  });

  it('starts from what the last run knew', () => {
    const first = start();
    first.store.dispatch(new SetRegisterSettings(1));
    first.server.expectOne('/api/pos/registers/1').flush(front);

    expect(start().store.selectSnapshot(SharedState.getRegisterDetails)).toEqual(front);
  });

  it('forgets at sign-out, late answers included', () => {
    const { store, server } = start();
    store.dispatch(new SetPosSettings());
    const request = server.expectOne('/api/pos/settings');
    store.dispatch(new ResetSharedState());

    expect(request.cancelled).toBe(true);
    expect(store.selectSnapshot(SharedState.getPosSettings)).toEqual([]);
  });
});
