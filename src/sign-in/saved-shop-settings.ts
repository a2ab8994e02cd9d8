import { inject, Injector, Service } from '@angular/core';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { FLAGS_KEY } from '../platform/clouds/flag-client';
import type { ShopSettingsRecord } from '../state/shared-state';
import { ShopSettings } from '../state/shop-settings';

/** The code of the local database is loaded separately, so that the sign-in page doesn't have to wait for it. */
const loadStore = fetchAhead(() => import('../offline/database/config-store-service'));

const SETTINGS_PLACE = 'kept/settings';

/**
 * Lists the values that are copied from the local storage to the merchant's database at sign-out, so that they can be
 * restored at the next sign-in. Each value has a key for the local storage and a key for the database.
 */
function savedValues({ email }: MerchantRecord): readonly (readonly [localKey: string, place: string])[] {
  return [
    [LocalKey.savedPrinters, `kept/${LocalKey.savedPrinters}`],
    [LocalKey.offlineMode, `kept/${LocalKey.offlineMode}`],
    [FLAGS_KEY, `kept/${FLAGS_KEY}/${email}`],
  ];
}

/**
 * Saves the shop's settings, such as printers and taxes, in the merchant's database at sign-out, and restores them at
 * the next sign-in. The shop can then sell and print even if the back end doesn't answer. Each merchant has a separate
 * database, so no other merchant gets these settings.
 */
@Service()
export class SavedShopSettings {
  private readonly storage = inject(StorageService);
  private readonly settings = inject(ShopSettings);
  private readonly injector = inject(Injector);

  /**
   * Saves the shop's settings for the next sign-in. Call this before a sign-out deletes them from the local storage.
   */
  async keep(user: MerchantRecord): Promise<void> {
    const config = await this.config();
    for (const [key, place] of savedValues(user)) {
      const value = this.storage.getItem(key);
      if (value !== null) await config.setConfigration(place, value);
    }
    const kept = await config.getConfigration<Partial<ShopSettingsRecord>>(SETTINGS_PLACE);
    await config.setConfigration(SETTINGS_PLACE, { ...kept, ...this.settings.settingsForNextUser() });
  }

  /**
   * Restores the settings that were saved in the merchant's database at the last sign-out. Doesn't overwrite settings
   * that the app already has, because those are newer.
   */
  async restore(user: MerchantRecord): Promise<void> {
    const config = await this.config();
    for (const [key, place] of savedValues(user)) {
      const value = await config.getConfigration<string>(place);
      if (value !== null && this.storage.getItem(key) === null) this.storage.setItem(key, value);
    }
    this.settings.restore((await config.getConfigration<Partial<ShopSettingsRecord>>(SETTINGS_PLACE)) ?? {});
  }

  private async config() {
    const { ConfigStoreService } = await loadStore();
    return this.injector.get(ConfigStoreService);
  }
}
