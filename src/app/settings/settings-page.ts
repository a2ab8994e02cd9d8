/*
 * Decides which payment and printer entries the settings screen offers, and opens their pages. The
 * offers are computed signals that combine the connection state, the platform, the user taken from
 * the route and the POS settings in the store. Creating the page asks the store to reload those
 * settings, and the offers follow once the store changes. Offline mode is kept by the connection
 * service; the page only passes its value on and hands changes back.
 */
import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import {
  cardOutline,
  cashOutline,
  chevronForwardOutline,
  cloudOfflineOutline,
  printOutline,
} from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { showLearnMore } from '../../components/offline-mode/show-learn-more';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { PosSettingKey, SETTING_VALUE_ON } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { UsageEvents } from '../../core/session/usage-events';
import { userOf } from '../../core/session/user-resolver';
import { settingValueOf } from '../../core/settings/setting-value-of';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { Device } from '../../platform/device/device';
import { SharedState } from '../../state/shared-state';
import { SetPosSettings } from '../../state/shared-state-actions';

@Component({
  selector: 'app-settings',
  templateUrl: './settings-page.html',
  styleUrl: './settings-page.css',
  imports: [
    HeaderComponent,
    IonContent,
    IonIcon,
    IonToggle,
    ListRowComponent,
    OfflineModeComponent,
    TranslatePipe,
  ],
})
export class SettingsPage {
  private readonly store = inject(Store);
  private readonly terminals = inject(CardTerminalService);
  private readonly usage = inject(UsageEvents);
  private readonly connection = inject(OnlineOfflineService);
  private readonly navigation = inject(NavController);
  private readonly platform = inject(Device).platform;

  protected readonly icons = {
    forward: chevronForwardOutline,
    offline: cloudOfflineOutline,
    paymentDevice: cardOutline,
    printer: printOutline,
    velmoPay: cashOutline,
  };

  /**
   * Read once while the page is created, because `inject` works only in an injection context. It
   * may be missing, hence the `?.` where it is used.
   */
  private readonly merchantDetail = userOf(inject(ActivatedRoute));
  private readonly overlays = inject(OverlayService);
  private readonly isOnline = this.connection.online;
  private readonly posSettings = this.store.selectSignal(SharedState.getPosSettings);

  /** Whether to offer the page on which the user can turn this phone into a card terminal. */
  readonly offersVelmoPay = computed(() => {
    if (!this.isOnline() || this.terminals.isPaymentDevice) return false;
    // On iOS a user who already has a `nearpayMerchantId` gets no offer, while a missing user or
    // an empty id does. Android ignores the id, so the same user is offered the page there. Any
    // other platform gives false.
    return this.platform === 'ios' ? !this.merchantDetail?.nearpayMerchantId : this.platform === 'android';
  });
  /**
   * Needs both the setting switched on and a payment device, so it is never true together with
   * `offersVelmoPay`, which rules such devices out.
   */
  readonly offersPaymentDevices = computed(
    () =>
      settingValueOf(this.posSettings(), PosSettingKey.SurePay) === SETTING_VALUE_ON &&
      this.terminals.isPaymentDevice,
  );
  readonly offlineMode = this.connection.offlineMode;

  constructor() {
    this.usage.showScreen('Settings');
    // The connection is checked only this once. A page opened offline works with the settings
    // already in the store and doesn't reload them when the network returns. NGXS runs the action
    // without a subscription.
    if (this.isOnline()) this.store.dispatch(new SetPosSettings());
  }

  navigateTo(): void {
    this.usage.log('printer_setting', {});
    void this.navigation.navigateForward('/available-printers', { queryParams: { navPage: 'settings' } });
  }

  goToVelmoPay(): void {
    void this.navigation.navigateForward('/settings/payment-management');
  }

  goToSurepayConnection(): void {
    void this.navigation.navigateForward('/settings/surepay');
  }

  learnMore(): void {
    void showLearnMore(this.overlays);
  }

  /**
   * Keeps no copy here: `offlineMode` comes from the same service that receives the change.
   */
  updateOfflineMode(isOn: boolean): void {
    this.connection.setOfflineMode(isOn);
  }
}
