/*
 * Runs KeptSetup through a series of sign-ins against the real localStorage, which is emptied
 * before each one. What comes back must therefore have been kept elsewhere by the single call of
 * keep.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { KeptSetup } from './kept-setup';

const user = (email: string) => ({ email }) as MerchantRecord;
const setUp = {
  [LocalKey.savedPrinters]: '[{"pid":1}]',
  [LocalKey.offlineMode]: 'true',
  featureFlags: '{"user":"sara"}',
};

it('gives a shop its printers back, each user their flags, and another merchant nothing', async () => {
  const setup = TestBed.inject(KeptSetup);
  const signInTo = async (schema: string, email: string, stored: Record<string, string> = {}) => {
    localStorage.clear();
    localStorage.setItem(LocalKey.userSchema, JSON.stringify(schema));
    for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
    await setup.bringBack(user(email));
    return Object.fromEntries(Object.entries(localStorage).filter(([key]) => key !== LocalKey.userSchema));
  };
  await signInTo('kept-setup', 'sara', setUp);
  await setup.keep(user('sara'));

  expect(await signInTo('kept-setup-elsewhere', 'sara')).toEqual({});
  expect(await signInTo('kept-setup', 'sara')).toEqual(setUp);
  // The place of the flags contains the user's email, so omar finds none under his own. The other
  // two places are the same for both users.
  const { featureFlags: _, ...shared } = setUp;
  expect(await signInTo('kept-setup', 'omar')).toEqual(shared);

  // A restart finds what was changed since.
  const removed = { ...setUp, [LocalKey.savedPrinters]: '[]' };
  // The stored '[]' is not null, so bringBack leaves it alone although '[{"pid":1}]' is still
  // kept.
  expect(await signInTo('kept-setup', 'sara', removed)).toEqual(removed);
});
