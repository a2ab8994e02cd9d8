import { inject, Service } from '@angular/core';
import type { Subscription } from 'rxjs';
import { FeatureFlagKey } from '../app-constants';
import { FeatureFlagService } from './feature-flag-service';
import { ApiFamily } from '../session/api-family';
import { SessionEvents } from '../session/session-events';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** Copies the feature flag that selects the API family into the local storage, where the rest of the app reads it. */
@Service()
export class FeatureFlagStoreService {
  private readonly flags = inject(FeatureFlagService);
  private readonly storage = inject(StorageService);
  private readonly apiFamily = inject(ApiFamily);
  private copying: Subscription | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.copying?.unsubscribe());
  }

  /** Starts to copy the flag of the signed-in user. The stored value stays until the flag's value is known. */
  setFeatureFlag(): void {
    this.copying?.unsubscribe();
    this.copying = this.flags
      .isEnabled(FeatureFlagKey.PosReborn, this.apiFamily.isNewer)
      .subscribe((value) => this.storage.setItem(LocalKey.posReborn, value));
  }
}
