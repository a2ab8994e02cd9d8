import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircleOutline, cloudOfflineOutline } from 'ionicons/icons';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PermissionHelperService } from '../../core/permissions/permission-helper-service';
import { OverlayService } from '../overlays/overlay-service';
import { isTablet } from '../page/is-tablet';
import { showLearnMore } from './show-learn-more';

/** How much room the device has left for offline sales: only a little ("warning") or none ("danger"). */
export type InvoiceLimit = 'warning' | 'danger';

const banners = { connection: 'first', warning: 'second', danger: 'third' } as const;

/**
 * A banner that is shown below a page's header while the device is offline. It says whether the user can go on selling.
 */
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

  /**
   * Says that the device has little or no room left for offline sales. `undefined` if there is enough room, and on all
   * pages except the payment page.
   */
  readonly invoiceLimit = input<InvoiceLimit>();

  protected readonly icons = { close: closeCircleOutline, offline: cloudOfflineOutline };
  protected readonly isTablet = isTablet();

  private readonly isOnline = this.connection.online;
  readonly isOffline = computed(() => !this.isOnline());
  /** The message that the banner shows. If the user collapses it, it is collapsed on all pages. */
  private readonly banner = computed(() => banners[this.invoiceLimit() ?? 'connection']);
  readonly isExpanded = computed(() => this.connection.bannerStatus()[this.banner()]);
  readonly sellsOffline = this.connection.offlineMode;

  /** Offline mode is a setting, so only users who may open the settings page can turn it on here. */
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
