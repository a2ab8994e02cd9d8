import { inject, Service } from '@angular/core';
import type { Subscription } from 'rxjs';
import { FeatureFlagKey } from '../app-constants';
import { ApiFamily } from '../session/api-family';
import { SessionEvents } from '../session/session-events';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { FeatureFlagService } from './feature-flag-service';

/**
 * Copies the feature flag `PosReborn` to the local storage, where the rest of the app reads the flag. The flag decides
 * whether the app uses the back end's older or newer API.
 */
@Service()
export class FeatureFlagStoreService {
  private readonly flags = inject(FeatureFlagService);
  private readonly storage = inject(StorageService);
  private readonly apiFamily = inject(ApiFamily);
  private copying: Subscription | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.copying?.unsubscribe());
  }

  /**
   * Copies the feature flag `PosReborn` to the local storage whenever the flag changes, because the rest of the app
   * reads the flag from there. The flag switches the app to the back end's newer API.
   */
  setFeatureFlag(): void {
    this.copying?.unsubscribe();
    this.copying = this.flags
      .isEnabled(FeatureFlagKey.PosReborn, this.apiFamily.isNewer)
      .subscribe((value) => this.storage.setItem(LocalKey.posReborn, value));
  }
}
