import { NgTemplateOutlet } from '@angular/common';
import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, inject, Injector, input, resource, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  banOutline,
  cardOutline,
  cloudOfflineOutline,
  hourglassOutline,
  phonePortraitOutline,
} from 'ionicons/icons';
import { filter } from 'rxjs';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OverlayService } from '../../components/overlays/overlay-service';
import { HeaderComponent } from '../../components/page/header-component';
import { isTablet } from '../../components/page/is-tablet';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { FeatureFlagKey } from '../../core/app-constants';
import { ApiService, type Terminal } from '../../core/back-end/api-service';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import { answerOf } from '../../core/http/answer-of';
import { AlertService } from '../../core/messages/alert-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SignedInUser } from '../../core/session/signed-in-user';
import { StorageService } from '../../core/storage/storage-service';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { type ConnectedTerminal, connectedTerminal } from '../../core/terminal/connected-terminal';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { needsOtherTerminal } from '../../core/terminal/terminal-error';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { withErrorLog } from '../../core/with-error-log';
import { Device } from '../../platform/device/device';
import { isRequested } from '../onboarding/onboarding-deals';
import { VelmoPayOnboardService } from '../onboarding/velmo-pay-onboard-service';
import { VelmoPaySubscriptionStatusComponent } from '../onboarding/velmo-pay-subscription-status-component';
import { NearPayService } from './near-pay-service';
import { TerminalFailureService } from './terminal-failure-service';

const loadSnbBankModal = fetchAhead(() => import('../onboarding/snb-bank-modal-component'));

/**
 * What the page shows. If the merchant has no card terminals yet:
 * - "invitation": The merchant can request terminals.
 * - "progress": The merchant has requested terminals. The page shows the progress of the request.
 *
 * If the merchant has card terminals:
 * - "noNfc": This phone can't be used as a terminal, for example because it has no NFC.
 * - "terminal": A terminal is assigned to this phone.
 * - "free": No terminal is assigned to this phone, but the user can choose one.
 * - "busy": No terminal is assigned to this phone, and all terminals of the merchant are in use.
 * - "refused": The user isn't allowed to connect terminals.
 *
 * "loading" and "failed" are used in both cases.
 */
type View =
  'loading' | 'failed' | 'invitation' | 'progress' | 'noNfc' | 'terminal' | 'free' | 'busy' | 'refused';

/**
 * The page on which the merchant connects this phone to one of their card terminals, or applies for card terminals if
 * they have none yet.
 */
@Component({
  selector: 'app-payment-management',
  templateUrl: './payment-management-page.html',
  styleUrl: './payment-management-page.css',
  imports: [
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSpinner,
    ListRowComponent,
    NgTemplateOutlet,
    OverlayFrameComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
    VelmoPaySubscriptionStatusComponent,
  ],
})
export class PaymentManagementPage {
  private readonly injector = inject(Injector);
  private readonly api = inject(ApiService);
  private readonly binding = inject(TerminalBinding);
  private readonly nearPay = inject(NearPayService);
  private readonly failures = inject(TerminalFailureService);
  private readonly onboarding = inject(VelmoPayOnboardService);
  private readonly cardTerminals = inject(CardTerminalService);
  private readonly storage = inject(StorageService);
  private readonly user = inject(SignedInUser);
  private readonly alerts = inject(AlertService);
  private readonly overlays = inject(OverlayService);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly device = inject(Device);

  protected readonly icons = {
    busy: hourglassOutline,
    failed: cloudOfflineOutline,
    invitation: cardOutline,
    noNfc: phonePortraitOutline,
    refused: banOutline,
  };
  protected readonly isTablet = isTablet();

  /** "paymentPage" if this page was opened from the payment page. The payment page then stays open below this page. */
  readonly fromPage = input('');

  private readonly merchantDetail = signal<MerchantRecord | null>(null);
  private readonly hasNfc = signal<boolean | undefined>(undefined);
  /**
   * The card terminal that is assigned to this phone. If the phone can't connect to it again, the page keeps showing
   * this terminal until the user chooses another one.
   */
  protected readonly terminal = signal<ConnectedTerminal | undefined>(undefined);
  protected readonly isConnected = computed(() => this.binding.state() === 'connected');
  /**
   * The action in progress: "status" while the assigned terminal is being connected or disconnected, "reconcile" while
   * the terminal settles its card payments with the banks, or the ID of a terminal that the user has chosen from the
   * list.
   */
  protected readonly busyWith = signal<string | undefined>(undefined);

  protected readonly freeTerminals = withErrorLog(
    resource({
      params: () => (this.hasNfc() && !this.terminal() ? true : undefined),
      loader: async () => (await answerOf(this.api.getTerminals())).terminals,
    }),
  );

  /**
   * Whether merchants can request card terminals in the app. Once true, the value stays true, so that the invitation to
   * request terminals doesn't disappear while the page is open.
   */
  private readonly isOnboardingOn = toSignal(
    inject(FeatureFlagService).isEnabled(FeatureFlagKey.VelmopayOnboard).pipe(filter(Boolean)),
  );
  protected readonly deals = withErrorLog(
    resource({
      params: () => {
        const merchant = this.merchantDetail();
        return this.isOnboardingOn() && merchant && !merchant.nearpayMerchantId
          ? merchant.schemaName
          : undefined;
      },
      loader: ({ params: schemaName }) => this.onboarding.findDeals(schemaName),
    }),
  );

  protected readonly view = computed((): View | undefined => {
    const merchant = this.merchantDetail();
    if (!merchant) return 'loading';
    return merchant.nearpayMerchantId ? this.terminalView() : this.onboardingView();
  });

  constructor() {
    void this.open();
  }

  protected async connect(terminal: Terminal): Promise<void> {
    await this.work(terminal.tid, async () => {
      try {
        await this.binding.connect(terminal);
        this.terminal.set(connectedTerminal(this.storage));
      } catch (error) {
        await this.failures.tell('connect', error, this.merchantDetail() ?? undefined);
      }
    });
  }

  protected async reconnect(): Promise<void> {
    await this.work('status', async () => {
      try {
        await this.binding.reconnect();
      } catch (error) {
        await this.failures.tell('reconnect', error, this.merchantDetail() ?? undefined);
        if (needsOtherTerminal(error)) await this.alertChooseDifferentTerminal();
      }
    });
  }

  protected async askToDisconnect(): Promise<void> {
    await this.alerts.showAlert({
      header: this.text('Disconnect Terminal'),
      message: this.text('Are you sure you want to disconnect terminal?'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        {
          text: this.text('Disconnect'),
          id: 'disconnect-button',
          cssClass: 'clearCartBtn',
          handler: () => void this.disconnect(),
        },
      ],
    });
  }

  protected async reconcile(): Promise<void> {
    const merchant = this.merchantDetail();
    if (merchant) await this.work('reconcile', () => this.nearPay.reconcile(merchant));
  }

  protected async requestSubscription(): Promise<void> {
    const merchantDetail = this.merchantDetail();
    if (!merchantDetail) return;
    const { SnbBankModalComponent } = await loadSnbBankModal();
    const options = { id: 'snbModal', inputs: { merchantDetail } };
    if (await this.overlays.openSheet(SnbBankModalComponent, options)) await this.leave();
  }

  private async open(): Promise<void> {
    const merchant = await this.user.load();
    this.merchantDetail.set(merchant);
    if (!merchant?.nearpayMerchantId) return;
    if (this.device.platform !== 'android') {
      this.hasNfc.set(false);
      return;
    }
    // Find out whether the phone has NFC at all. `isNfcOn` stores this in `cardTerminals.hasNfc` as a side effect. Its
    // own result, whether NFC is switched on, isn't needed.
    await this.cardTerminals.isNfcOn();
    this.terminal.set(connectedTerminal(this.storage));
    this.hasNfc.set(this.cardTerminals.hasNfc);
    if (!this.hasNfc()) await this.alertNearPayNotfound();
    else if (this.terminal()) await this.work('status', () => this.binding.check());
  }

  private onboardingView(): View | undefined {
    if (!this.isOnboardingOn()) return undefined;
    if (this.deals.error()) return 'failed';
    if (!this.deals.hasValue()) return 'loading';
    return isRequested(this.deals.value()) ? 'progress' : 'invitation';
  }

  private terminalView(): View {
    if (this.hasNfc() === false) return 'noNfc';
    if (this.terminal()) return 'terminal';
    if (this.freeTerminals.isLoading() || this.hasNfc() === undefined) return 'loading';
    if (!this.freeTerminals.hasValue()) {
      const error = this.freeTerminals.error();
      return error instanceof HttpErrorResponse && error.status === 403 ? 'refused' : 'failed';
    }
    return this.freeTerminals.value().length > 0 ? 'free' : 'busy';
  }

  private async disconnect(): Promise<void> {
    await this.work('status', async () => {
      try {
        await this.binding.disconnect();
        this.terminal.set(undefined);
      } catch (error) {
        await this.failures.tell('disconnect', error);
      }
    });
  }

  private async work(name: string, task: () => Promise<void>): Promise<void> {
    if (this.busyWith()) return;
    this.busyWith.set(name);
    try {
      await task();
    } finally {
      this.busyWith.set(undefined);
    }
  }

  private async alertChooseDifferentTerminal(): Promise<void> {
    await this.alerts.showAlert({
      message: this.text('Terminal you have connected earlier is busy. Please choose different terminal'),
      cssClass: 'velmo-alert-type-1',
      closeIcon: 'close-outline',
      buttons: [
        { text: this.text('Cancel'), role: 'cancel', id: 'cancel-button', cssClass: 'cancel-btn' },
        {
          text: this.text('Select Terminal'),
          cssClass: 'select-btn',
          handler: () => this.terminal.set(undefined),
        },
      ],
    });
  }

  private async alertNearPayNotfound(): Promise<void> {
    await this.alerts.showAlert({
      subHeader: this.text(
        'Your device needs to have NFC for you to use the system. Please try a different device.',
      ),
      cssClass: 'velmo-alert-type-1',
      buttons: [{ text: this.text('Ok'), id: 'confirm-button', handler: () => void this.leave() }],
    });
  }

  private async leave(): Promise<void> {
    // The payment page opens this page as an overlay, so cancelling the overlay leads back to the payment page.
    if (this.fromPage() === 'paymentPage') await this.injector.get(OverlayRef).cancel();
    else await this.navigation.navigateBack('/settings');
  }
}
