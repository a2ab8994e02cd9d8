import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeCircleOutline, cloudOfflineOutline } from 'ionicons/icons';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { PermissionHelperService } from '../../core/permissions/permission-helper-service';
import { OverlayService } from '../overlays/overlay-service';
import { isTablet } from '../page/is-tablet';
import { showLearnMore } from './show-learn-more';

/**
 * Warns that the device can store only a few more offline sales ("warning") or no more ("danger") until the stored ones
 * are uploaded. There is no such limit for shops that use the newer of the back end's two APIs.
 */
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
   * A warning that the device has little or no room left for offline sales. Only the payment page sets it, and only
   * when room is short.
   */
  readonly invoiceLimit = input<InvoiceLimit>();

  protected readonly icons = { close: closeCircleOutline, offline: cloudOfflineOutline };
  protected readonly isTablet = isTablet();

  private readonly isOnline = this.connection.online;
  readonly isOffline = computed(() => !this.isOnline());
  /**
   * The message that the banner shows. "first" says that the device is offline, "second" that it can store only a few
   * more sales, and "third" that it can't store any more. If the user collapses a message, this message is collapsed on
   * all pages.
   */
  private readonly banner = computed(() => banners[this.invoiceLimit() ?? 'connection']);
  readonly isExpanded = computed(() => this.connection.bannerStatus()[this.banner()]);
  readonly sellsOffline = this.connection.offlineMode;

  /**
   * Whether the banner has a button that turns on offline mode. Offline mode is a setting, so only users who may open
   * the settings page get this button.
   */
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
