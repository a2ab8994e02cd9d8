/*
 * Simulates a full device by letting the secure store reject the write of one key per run, and
 * expects the sign-in to fail with `DeviceFullError`.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SecureKey } from '../core/storage/storage-keys';
import { TestDevice } from '../offline/device.testing';
import { SecureStore } from '../platform/device/secure-store';
import { AuthService, DeviceFullError } from './auth-service';
import { MerchantService } from './merchant-service';

it.each([SecureKey.idToken, SecureKey.creds, SecureKey.user])(
  'reports that the device is full if it can’t store a part of the sign-in (%s)',
  async (full) => {
    expectInConsole(`set ${full}:`);
    const device = await TestDevice.open();
    const store = TestBed.inject(SecureStore);
    // Keep the real method before the spy replaces it. Otherwise the mock would call itself for
    // the other keys.
    const set = store.set.bind(store);
    vi.spyOn(store, 'set').mockImplementation((key, value) =>
      key === full ? Promise.reject(new Error('QuotaExceededError')) : set(key, value),
    );
    // `rememberSignIn` writes the token and the credentials and reads each back, so those two
    // cases fail there. It doesn't write `SecureKey.user`, so that case has to fail in the second
    // call.
    const signIn = async () => {
      const email = 'a@example.com';
      await TestBed.inject(AuthService).rememberSignIn('token', { email, password: 'b' });
      await TestBed.inject(MerchantService).handleUserAppSubscription({ email } as MerchantRecord);
    };
    await expect(signIn()).rejects.toThrow(DeviceFullError);
    await device.close();
  },
);
