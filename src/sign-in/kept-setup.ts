import { inject, Service } from '@angular/core';
import type { MerchantRecord } from '../core/session/merchant-record';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { ConfigStoreService } from '../offline/database/config-store-service';
import { FLAGS_KEY } from '../platform/clouds/flag-client';

/** Where in the merchant's database lies what a sign-out takes out of the local store. */
function placesFor({ email }: MerchantRecord): readonly (readonly [localKey: string, place: string])[] {
  return [
    [LocalKey.savedPrinters, `kept/${LocalKey.savedPrinters}`],
    [LocalKey.offlineMode, `kept/${LocalKey.offlineMode}`],
    [FLAGS_KEY, `kept/${FLAGS_KEY}/${email}`],
  ];
}

/**
 * What a shop has set up on this device outlives its sign-outs in the merchant's own database: the kitchen gets its
 * tickets the next morning, too. Another merchant finds none of it.
 */
@Service()
export class KeptSetup {
  private readonly storage = inject(StorageService);
  private readonly config = inject(ConfigStoreService);

  /** Before the local store is emptied. */
  async keep(user: MerchantRecord): Promise<void> {
    for (const [key, place] of placesFor(user)) {
      const value = this.storage.getItem(key);
      if (value !== null) await this.config.setConfigration(place, value);
    }
  }

  /** What the local store has already is newer. */
  async bringBack(user: MerchantRecord): Promise<void> {
    for (const [key, place] of placesFor(user)) {
      const value = await this.config.getConfigration<string>(place);
      if (value !== null && this.storage.getItem(key) === null) this.storage.setItem(key, value);
    }
  }
}
