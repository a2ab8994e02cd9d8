import { inject, Service } from '@angular/core';
import type { Subscription } from 'rxjs';
import { FeatureFlagKey } from '../app-constants';
import { FeatureFlagService } from './feature-flag-service';
import { SessionEvents } from '../session/session-events';
import { parseJson } from '../storage/parse-json';
import { LocalKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';

/** Keeps the choice between the two back ends in the local store, where everybody reads it. */
@Service()
export class FeatureFlagStoreService {
  private readonly flags = inject(FeatureFlagService);
  private readonly storage = inject(StorageService);
  private copying: Subscription | undefined;

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => this.copying?.unsubscribe());
  }

  /** What the device doesn't know yet stays as it is. */
  setFeatureFlag(): void {
    this.copying?.unsubscribe();
    const stored = parseJson<boolean>(this.storage.getItem(LocalKey.posReborn)) ?? false;
    this.copying = this.flags
      .isEnabled(FeatureFlagKey.PosReborn, stored)
      .subscribe((value) => this.storage.setItem(LocalKey.posReborn, value));
  }
}
