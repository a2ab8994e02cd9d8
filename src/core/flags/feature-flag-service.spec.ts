/*
 * Checks how `FeatureFlagService` and `FeatureFlagStoreService` behave together when the flags
 * can't be loaded at first. The stored value starts as "true" and must survive the failed load.
 * The retry after two seconds then brings the answer `false`, which must replace the stored value.
 * The fake client connects the steps through the variable `answered`, which stays undefined until
 * the second `identify()`.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { FlagClient } from '../../platform/clouds/flag-client';
import { expectInConsole } from '../console.testing';
import { SecureStorageService } from '../storage/secure-storage-service';
import { LocalKey } from '../storage/storage-keys';
import { eventually } from '../timing/eventually.testing';
import { FeatureFlagService } from './feature-flag-service';
import { FeatureFlagStoreService } from './feature-flag-store-service';

it('until the feature flags are loaded, the app uses the same back-end API (older or newer) as last time', async () => {
  expectInConsole('The feature flags could not be loaded. The app uses the last known ones.');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  localStorage.setItem(LocalKey.posReborn, 'true');
  let answered: boolean | undefined;
  const identify = vi.fn(() => Promise.reject(new Error('No answer.')));
  const setStreaming = vi.fn();
  const client: Partial<FlagClient> = {
    start: () => undefined,
    whenReady: () => Promise.resolve(),
    identify,
    setStreaming,
    // `??` lets an answer of `false` through. Before there is an answer, the caller gets back its
    // own default, so the old value is written again.
    value: (_, unknown) => answered ?? unknown,
    onChange: () => () => undefined,
  };
  const secureStorage = { getItem: () => Promise.resolve('{"email":"sara@shop.example"}') };
  TestBed.configureTestingModule({
    providers: [
      { provide: FlagClient, useValue: client },
      { provide: SecureStorageService, useValue: secureStorage },
    ],
  });
  await TestBed.inject(FeatureFlagService).identifyUser();
  TestBed.inject(FeatureFlagStoreService).setFeatureFlag();
  // `follow()` turns streaming on as its last step, after it has scheduled the retry. Moving the
  // fake clock earlier could miss that timer.
  await eventually(() => expect(setStreaming).toHaveBeenLastCalledWith(true));
  expect(localStorage.getItem(LocalKey.posReborn)).toBe('true');

  identify.mockImplementation(() => {
    answered = false;
    return Promise.resolve() as Promise<never>;
  });
  await vi.advanceTimersByTimeAsync(2_000);
  expect(identify).toHaveBeenCalledTimes(2);
  await eventually(() => expect(localStorage.getItem(LocalKey.posReborn)).toBe('false'));
  vi.useRealTimers();
});
