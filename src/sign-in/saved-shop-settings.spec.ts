/*
 * Checks what SavedShopSettings brings back at a sign-in, once for values in localStorage and once
 * for settings in the shared state. Each test plays several sign-ins by emptying the place in
 * question and writing the merchant's schema name, then compares what restore puts there. The
 * store is real, while the secure storage is replaced by one that finds nothing.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { beforeEach, expect, it } from 'vitest';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey } from '../core/storage/storage-keys';
import { SharedState } from '../state/shared-state';
import { ResetSharedState, UpdatePosSettings } from '../state/shared-state-actions';
import { ShopSettings } from '../state/shop-settings';
import { SavedShopSettings } from './saved-shop-settings';

const user = (email: string) => ({ email }) as MerchantRecord;
const setUp = {
  [LocalKey.savedPrinters]: '[{"pid":1}]',
  [LocalKey.offlineMode]: 'true',
  featureFlags: '{"user":"sara"}',
};

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideStore([SharedState]),
      { provide: SecureStorageService, useValue: { getItem: () => Promise.resolve(null) } },
    ],
  });
});

it('at sign-in, every user gets the shop’s saved printers back, but only their own saved feature flags', async () => {
  const setup = TestBed.inject(SavedShopSettings);
  const signInTo = async (schema: string, email: string, stored: Record<string, string> = {}) => {
    localStorage.clear();
    localStorage.setItem(LocalKey.userSchema, JSON.stringify(schema));
    for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
    await setup.restore(user(email));
    // The schema name is left out because signInTo wrote it itself, so what remains was either
    // passed in as stored or restored.
    return Object.fromEntries(Object.entries(localStorage).filter(([key]) => key !== LocalKey.userSchema));
  };
  await signInTo('kept-setup', 'sara', setUp);
  await setup.keep(user('sara'));

  // The same user under another schema gets nothing, so the values belong to the merchant and not
  // to the email.
  expect(await signInTo('kept-setup-elsewhere', 'sara')).toEqual({});
  expect(await signInTo('kept-setup', 'sara')).toEqual(setUp);
  const { featureFlags: _, ...shared } = setUp;
  expect(await signInTo('kept-setup', 'omar')).toEqual(shared);

  // If the user has removed all printers since the last sign-out, the next sign-in must not restore them.
  const removed = { ...setUp, [LocalKey.savedPrinters]: '[]' };
  expect(await signInTo('kept-setup', 'sara', removed)).toEqual(removed);
});

it('restores a shop’s saved settings at sign-in, unless newer settings are already loaded', async () => {
  const setup = TestBed.inject(SavedShopSettings);
  const store = TestBed.inject(Store);
  const settings = TestBed.inject(ShopSettings);
  const signInTo = (schema: string) => {
    // Without this reset, the settings of the previous step would still be loaded, and the test
    // couldn't tell them from restored ones.
    store.dispatch(new ResetSharedState());
    localStorage.setItem(LocalKey.userSchema, JSON.stringify(schema));
  };
  const findSettings = async () => {
    await setup.restore(user('omar'));
    return settings.settingsForNextUser();
  };
  const quotes = (settingValue: string) => [{ settingName: 'pos.on.quotation', settingValue }];
  const lastKnown = { Taxes: [{ id: 1, name: 'VAT', rate: 15 }], posSettings: quotes('0') };

  signInTo('kept-settings');
  // Used here only to fill the shared state, so that keep has something to save.
  settings.restore(lastKnown);
  await setup.keep(user('sara'));
  signInTo('kept-settings-elsewhere');
  expect(await findSettings()).toEqual({});

  signInTo('kept-settings');
  // The user signs out again before the app has loaded any settings. This must not overwrite the saved settings with
  // empty ones.
  await setup.keep(user('omar'));
  // At that sign-out settingsForNextUser had nothing to add, so keep wrote the earlier settings
  // back unchanged.
  expect(await findSettings()).toEqual(lastKnown);

  signInTo('kept-settings');
  store.dispatch(new UpdatePosSettings(quotes('1')));
  // The two sources are combined by key: posSettings stays at the loaded '1' although '0' was
  // saved, and Taxes, which wasn't loaded, comes from the database.
  expect(await findSettings()).toEqual({ ...lastKnown, posSettings: quotes('1') });
});
