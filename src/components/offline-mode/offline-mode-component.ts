import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircleOutline, cloudOfflineOutline } from 'ionicons/icons';
import { isTablet } from '../page/is-tablet';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PermissionHelperService } from '../../core/permissions/permission-helper-service';
import { OverlayService } from '../overlays/overlay-service';
import { showLearnMore } from './show-learn-more';

/** How full the older back end's queue is: "danger" when it takes no more. */
export type InvoiceLimit = 'warning' | 'danger';

const banners = { connection: 'first', warning: 'second', danger: 'third' } as const;

/** The strip under a page's header that says that the device is offline, and whether it sells all the same. */
@Component({
  selector: 'app-offline-mode',
  templateUrl: './offline-mode-component.html',
  styleUrl: './offline-mode-component.css',
  imports: [IonIcon, TranslatePipe],
})
export class OfflineModeComponent {
  private readonly connection = inject(OnlineOfflineService);
  private readonly overlays = inject(OverlayService);
  private readonly permissions = inject(PermissionHelperService);

  /** How full the queue of offline sales is, on the page where they are paid. */
  readonly invoiceLimit = input<InvoiceLimit>();

  protected readonly icons = { close: closeCircleOutline, offline: cloudOfflineOutline };
  protected readonly isTablet = isTablet();

  private readonly isOnline = this.connection.online;
  readonly isOffline = computed(() => !this.isOnline());
  /** Each message is folded up on its own, and for all pages. */
  private readonly banner = computed(() => banners[this.invoiceLimit() ?? 'connection']);
  readonly isExpanded = computed(() => this.connection.bannerStatus()[this.banner()]);
  readonly sellsOffline = this.connection.offlineMode;

  /** The settings page has the same switch. */
  mayTurnOn(): boolean {
    return this.permissions.mayOpenSettings();
  }

  turnOn(): void {
    this.connection.setOfflineMode(true);
  }

  expand(isExpanded: boolean): void {
    this.connection.bannerStatus.update((status) => ({ ...status, [this.banner()]: isExpanded }));
  }

  learnMore(): void {
    void showLearnMore(this.overlays);
  }
}
