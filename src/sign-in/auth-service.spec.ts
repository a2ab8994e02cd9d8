import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { SecureKey } from '../core/storage/storage-keys';
import { TestDevice } from '../offline/device.testing';
import { SecureStore } from '../platform/device/secure-store';
import { AuthService, DeviceFullError } from './auth-service';

it.each([SecureKey.idToken, SecureKey.creds])(
  'reports that the device is full if it can’t store a part of the sign-in (%s)',
  async (full) => {
    expectInConsole(`set ${full}:`);
    const device = await TestDevice.open();
    const store = TestBed.inject(SecureStore);
    const set = store.set.bind(store);
    vi.spyOn(store, 'set').mockImplementation((key, value) =>
      key === full ? Promise.reject(new Error('QuotaExceededError')) : set(key, value),
    );
    const signIn = TestBed.inject(AuthService).rememberSignIn('token', {
      email: 'a@example.com',
      password: 'b',
    });
    await expect(signIn).rejects.toThrow(DeviceFullError);
    await device.close();
  },
);
