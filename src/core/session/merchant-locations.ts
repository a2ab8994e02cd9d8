import { inject, Service } from '@angular/core';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../http/answer-of';
import { inBackground } from '../http/back-end-request';
import { IdentityTokenService } from '../identity/identity-token-service';
import { SettingService, type StockLocation } from '../settings/setting-service';
import type { MerchantRecord } from './merchant-record';
import { SignedInUser } from './signed-in-user';

/** Loads the merchant's locations and stores them in the record of the signed-in user. */
@Service()
export class MerchantLocations {
  private readonly settings = inject(SettingService);
  private readonly identity = inject(IdentityTokenService);
  private readonly user = inject(SignedInUser);

  /**
   * Returns the record together with the merchant's locations. If the back end doesn't answer, uses the last known
   * locations.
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
   * Loads the merchant's locations and stores them in the user's record. Call this method if the record has no
   * locations because the back end didn't send any at sign-in.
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
