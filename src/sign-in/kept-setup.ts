import { inject, Injector, Service } from '@angular/core';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { fetchAhead } from '../core/timing/fetch-ahead';
import { FLAGS_KEY } from '../platform/clouds/flag-client';
import type { ShopSettingsRecord } from '../state/shared-state';
import { ShopSettings } from '../state/shop-settings';

/** Whoever signs in for the first time has no database yet, and doesn't wait for its code. */
const loadStore = fetchAhead(() => import('../offline/database/config-store-service'));

const SETTINGS_PLACE = 'kept/settings';

/** Where in the merchant's database lies what a sign-out takes out of the local store. */
function placesFor({ email }: MerchantRecord): readonly (readonly [localKey: string, place: string])[] {
  return [
    [LocalKey.savedPrinters, `kept/${LocalKey.savedPrinters}`],
    [LocalKey.offlineMode, `kept/${LocalKey.offlineMode}`],
    [FLAGS_KEY, `kept/${FLAGS_KEY}/${email}`],
  ];
}

/**
 * What a shop has set up, here and on the back end, outlives its sign-outs in the merchant's own database: the next
 * morning the kitchen gets its tickets, and customers can pay, whatever the back end answers. Another merchant finds
 * none of it.
 */
@Service()
export class KeptSetup {
  private readonly storage = inject(StorageService);
  private readonly settings = inject(ShopSettings);
  private readonly injector = inject(Injector);

  /** Before the local store and the shared state are emptied. */
  async keep(user: MerchantRecord): Promise<void> {
    const config = await this.config();
    for (const [key, place] of placesFor(user)) {
      const value = this.storage.getItem(key);
      if (value !== null) await config.setConfigration(place, value);
    }
    const kept = await config.getConfigration<Partial<ShopSettingsRecord>>(SETTINGS_PLACE);
    await config.setConfigration(SETTINGS_PLACE, { ...kept, ...this.settings.known() });
  }

  /** What is there already is newer. */
  async bringBack(user: MerchantRecord): Promise<void> {
    const config = await this.config();
    for (const [key, place] of placesFor(user)) {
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
