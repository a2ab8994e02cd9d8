import { inject, Service } from '@angular/core';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../http/answer-of';
import { inBackground } from '../http/back-end-request';
import { IdentityTokenService } from '../identity/identity-token-service';
import { SettingService, type StockLocation } from '../settings/setting-service';
import type { MerchantRecord } from './merchant-record';
import { SignedInUser } from './signed-in-user';

/** Loads the list of the merchant's shops and other stock locations, and stores it on the device. */
@Service()
export class MerchantLocations {
  private readonly settings = inject(SettingService);
  private readonly identity = inject(IdentityTokenService);
  private readonly user = inject(SignedInUser);

  /**
   * Returns `record` together with the merchant's stock locations. If the back end doesn't answer, uses the locations
   * that were last stored on the device.
   */
  async addTo(record: MerchantRecord): Promise<MerchantRecord> {
    try {
      const locations = await answerOf(
        this.settings.getAllStockLocations(inBackground()),
        OPTIONAL_ANSWER_LIMIT_MS,
      );
      if (Array.isArray(locations)) return { ...record, locations };
    } catch (error) {
      console.warn('The merchant’s locations could not be loaded. The app uses the last known ones.', error);
    }
    const known = await this.user.load();
    return known?.schemaName === record.schemaName ? { ...record, locations: known.locations } : record;
  }

  /**
   * Loads the merchant's stock locations and stores them on the device. Call this method if the locations couldn't be
   * loaded at sign-in.
   */
  async find(): Promise<readonly StockLocation[]> {
    const { session } = this.identity.current;
    const stored = await this.user.load();
    if (!stored) return [];
    const record = await this.addTo(stored);
    if (!record.locations || this.identity.current.session !== session) return [];
    await this.user.store(record);
    return record.locations;
  }
}
