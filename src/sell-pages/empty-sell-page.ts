/*
 * Shows the stored register name over an empty page while catalogue data is fetched for the
 * device. Each entry reads the name and location from storage and starts a load, and a connection
 * that comes back starts a sync through the sell service.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { HeaderComponent } from '../components/page/header-component';
import { filter } from 'rxjs';
import { LocalKey } from '../core/storage-keys';
import { StorageService } from '../core/storage-service';
import { OnlineOfflineService } from '../offline/online-offline-service';
import { VariantCacheService } from '../offline/catalogue/variant-cache-service';
import { SellService } from '../sale/sell-service';

/** The register's name, where its sell screen will be. Meanwhile the shop's goods come to the device. */
@Component({
  selector: 'app-empty-sell',
  template: `
    <app-header id="register-name" buttonType="menu" [title]="registerName() ?? ''" />
    <ion-content />
  `,
  imports: [HeaderComponent, IonContent],
})
export class EmptySellPage {
  private readonly storage = inject(StorageService);
  private readonly sell = inject(SellService);
  private readonly variantCache = inject(VariantCacheService);

  readonly registerName = signal<string | null>(null);

  constructor() {
    // `filter(Boolean)` drops the offline signal, so only a change to online starts a sync.
    // `takeUntilDestroyed()` without an argument needs an injection context, so this chain has to
    // stay in the constructor.
    inject(OnlineOfflineService)
      .connectionChanged.pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.sell.syncOfflineData());
  }

  /** Also runs when the page is reused for another register. */
  ionViewWillEnter(): void {
    this.registerName.set(this.storage.getItem(LocalKey.registerName));
    // Not awaited, so the page opens without waiting for the data. `Number(null)` is 0, so a null
    // location is passed on as 0.
    void this.variantCache.loadOfflineData(Number(this.storage.getItem(LocalKey.locationId)));
  }
}
