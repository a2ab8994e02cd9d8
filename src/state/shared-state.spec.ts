/*
 * Tests how the shared settings survive failed requests, restarts of the app and sign-outs, with a
 * real NGXS store, the saving plugin and a fake HTTP back end. Each call of `start` builds a fresh
 * store, and only `localStorage` carries over from one call to the next, which is how a restart is
 * simulated. A dispatched action sends its request at once, and the test then answers it through
 * `server`.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store, withNgxsPlugin } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { persistState } from './persist-state';
import { SharedState } from './shared-state';
import {
  ResetSharedState,
  SetPosSettings,
  SetRegisterSettings,
  SetSubscribedApps,
  SetTaxes,
} from './shared-state-actions';

type Slice = Parameters<Store['selectSnapshot']>[0];

const front = { id: 1, name: 'Front' };

function start(): { store: Store; server: HttpTestingController } {
  // A `TestBed` that has already created services can't be configured again, so a second call
  // within one test needs this reset.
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

  // The reload is answered with `status` and no body. The register and the taxes survive even a
  // 500. The subscribed apps fall back to `[]` on a 500, but stay on a 404, because `load` empties
  // a part only on 400 or 500, and on a 200, because a missing body is filtered out.
  it.each<[url: string, action: object, selector: Slice, status: number, isKept: boolean]>([
    ['/api/pos/registers/1', new SetRegisterSettings(1), SharedState.getRegisterDetails, 500, true],
    ['/api/taxes', new SetTaxes(), SharedState.getTaxes, 500, true],
    ['/api/subscribed-apps', new SetSubscribedApps(), SharedState.getSubscribedApps, 404, true],
    ['/api/subscribed-apps', new SetSubscribedApps(), SharedState.getSubscribedApps, 500, false],
    ['/api/subscribed-apps', new SetSubscribedApps(), SharedState.getSubscribedApps, 200, true],
  ])('a failed reload clears only data that no sale needs: %s', (url, action, selector, status, isKept) => {
    const { store, server } = start();
    const known = [front];
    store.dispatch(action);
    server.expectOne(url).flush(known);

    let completed = false;
    store.dispatch(action).subscribe({ complete: () => (completed = true) });
    server.expectOne(url).flush(null, { status, statusText: 'No' });

    expect(store.selectSnapshot(selector)).toEqual(isKept ? known : []);
    expect(completed).toBe(true);
  });

  it('the app starts with an empty state if the saved state can’t be parsed', () => {
    expectInConsole('A stored value is not valid JSON. The app ignores the value.');
    // The JSON breaks off in the middle, so nothing can be restored and the register keeps its
    // default, `{}`.
    localStorage.setItem('@@STATE', '{"SharedStateModel":{"register":{"id"');
    expect(start().store.selectSnapshot(SharedState.getRegisterDetails)).toEqual({});
  });

  it('the app starts with the state that was saved in its last run', () => {
    const first = start();
    first.store.dispatch(new SetRegisterSettings(1));
    first.server.expectOne('/api/pos/registers/1').flush(front);

    // No action is dispatched on the second store, so the register can only come from the saved
    // copy.
    expect(start().store.selectSnapshot(SharedState.getRegisterDetails)).toEqual(front);
  });

  it('after a sign-out, the shared state stays empty, even if a request of the last user was still open', () => {
    const { store, server } = start();
    store.dispatch(new SetPosSettings());
    const request = server.expectOne('/api/pos/settings');
    store.dispatch(new ResetSharedState());

    // The settings were empty before the reset too, so it is the cancelled request that rules out
    // a late answer.
    expect(request.cancelled).toBe(true);
    expect(store.selectSnapshot(SharedState.getPosSettings)).toEqual([]);
  });
});
