import {
  booleanAttribute,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  type Signal,
  untracked,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationEnd, Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline, checkmarkCircle, closeOutline, refreshOutline } from 'ionicons/icons';
import { filter, map } from 'rxjs';
import { FeatureFlagKey } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SignedInUser } from '../../core/session/signed-in-user';
import { parseJson } from '../../core/storage/parse-json';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { SecureKey } from '../../core/storage/storage-keys';
import { CardTerminalService } from '../../core/terminal/card-terminal-service';
import { TerminalBinding } from '../../core/terminal/terminal-binding';
import { FirebaseService } from '../../notifications/firebase-service';
import { Device } from '../../platform/device/device';
import { TerminalReconnection } from '../terminal/terminal-reconnection';
import { bannerStatus } from './banner-status';
import { isRequested, latestDeal, phaseOf, type VelmoPayDeal } from './onboarding-deals';
import { VelmoPayOnboardService } from './velmo-pay-onboard-service';

/**
 * Remembers that the user has closed the banner for "Velmo Pay" (card payments on the phone), and which stage the
 * merchant's application had reached. The banner stays closed until the application reaches another stage.
 */
interface ClosedStatus {
  readonly zohoStatus?: string;
  readonly isClose?: boolean;
}

/**
 * The banner for "Velmo Pay", the service that turns phones into card terminals. It is shown below the header of a
 * page, and goes through these stages:
 *
 * 1. It invites the merchant to request the service.
 * 2. It shows the progress of the request.
 * 3. It offers to set up the first terminal.
 * 4. If `displayConnection` is set, it shows whether this phone is connected to its terminal.
 *
 * The banner is updated each time the user opens the page that contains it. It is hidden while the app is offline, and
 * on devices that already have a built-in card terminal.
 */
@Component({
  selector: 'app-onboard-banner',
  templateUrl: './onboard-banner-component.html',
  styleUrl: './onboard-banner-component.css',
  imports: [IonButton, IonIcon, IonSpinner, TranslatePipe],
})
export class OnboardBannerComponent {
  private readonly onboarding = inject(VelmoPayOnboardService);
  private readonly cloud = inject(FirebaseService);
  private readonly binding = inject(TerminalBinding);
  protected readonly reconnection = inject(TerminalReconnection);
  private readonly cardTerminals = inject(CardTerminalService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly navigation = inject(NavController);
  private readonly device = inject(Device);
  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly displayConnection = input(false, { transform: booleanAttribute });

  protected readonly icons = {
    close: closeOutline,
    connected: checkmarkCircle,
    logo: cardOutline,
    reconnect: refreshOutline,
  };

  private readonly isEnabled = toSignal(
    inject(FeatureFlagService).isEnabled(FeatureFlagKey.VelmopayOnboard),
    {
      initialValue: false,
    },
  );
  private readonly isOnline = inject(OnlineOfflineService).online;
  private readonly visit = visitsOfOwnPage();

  /**
   * The stages that the merchant's application for "Velmo Pay" has reached so far. `undefined` until they are loaded.
   * "Velmo Pay" is the service that turns phones into card terminals.
   */
  private readonly deals = signal<readonly VelmoPayDeal[] | undefined>(undefined);
  private readonly closedStage = signal<string | undefined>(undefined);
  private readonly isInvitationClosed = signal(false);
  /**
   * `true` if a user has already begun to set up the merchant's first card terminal, or if the merchant can't use card
   * terminals yet. `false` if the banner should offer the set-up.
   */
  private readonly isSetUp = signal(true);

  private readonly mode = computed(() => {
    const merchant = this.cardTerminals.isPaymentDevice ? null : this.user.current();
    if (!merchant || !this.isEnabled() || !this.isOnline()) return undefined;
    if (!merchant.nearpayMerchantId) return 'subscribe';
    return this.device.platform === 'ios' ? undefined : 'active';
  });
  protected readonly isInvited = computed(() => {
    const deals = this.deals();
    return this.mode() === 'subscribe' && deals && !isRequested(deals) && !this.isInvitationClosed();
  });
  protected readonly status = computed(() => {
    const deals = this.deals();
    if (this.mode() !== 'subscribe' || !deals) return undefined;
    return latestDeal(deals)?.dealStage === this.closedStage() ? undefined : bannerStatus(deals);
  });
  protected readonly isReady = computed(() => this.mode() === 'active' && !this.isSetUp());
  protected readonly connection = computed(() =>
    this.mode() === 'active' && this.isSetUp() && this.displayConnection() ? this.binding.state() : undefined,
  );

  constructor() {
    effect(() => {
      if (this.visit() !== undefined && this.displayConnection()) untracked(() => void this.binding.check());
    });
    effect(() => {
      if (this.visit() !== undefined && this.isEnabled()) untracked(() => void this.load());
    });
  }

  protected subscribe(): void {
    void this.navigation.navigateForward('/settings/payment-management');
  }

  protected closeInvitation(): void {
    this.isInvitationClosed.set(true);
  }

  /**
   * Closes the banner until the merchant's application for "Velmo Pay" (card payments on the phone) reaches another
   * stage.
   */
  protected dismissBanner(): void {
    const zohoStatus = latestDeal(this.deals() ?? [])?.dealStage;
    this.closedStage.set(zohoStatus);
    const closed: ClosedStatus = { zohoStatus, isClose: true };
    void this.secureStorage.setItem(SecureKey.bannerVelmoPayStatus, JSON.stringify(closed));
  }

  protected setupNearpay(): void {
    const merchant = this.user.current();
    if (merchant) void this.onboarding.setUpTerminal(merchant);
  }

  private async load(): Promise<void> {
    const merchant = await this.user.load();
    if (!merchant || this.cardTerminals.isPaymentDevice) return;
    try {
      const deals = await this.findDeals(merchant);
      if (phaseOf(latestDeal(deals)) === 'ready') await this.offerSetup(merchant);
      else this.isSetUp.set(true);
    } catch (error) {
      console.warn('The status of the request for Velmo Pay could not be loaded.', error);
    }
  }

  private async findDeals({ schemaName }: MerchantRecord): Promise<readonly VelmoPayDeal[]> {
    const deals = await this.onboarding.findDeals(schemaName);
    if (deals.length === 0) await this.secureStorage.removeItem(SecureKey.bannerVelmoPayStatus);
    const stored = await this.secureStorage.getItem(SecureKey.bannerVelmoPayStatus);
    const closed = parseJson<ClosedStatus>(stored);
    this.closedStage.set(closed?.isClose ? closed.zohoStatus : undefined);
    this.deals.set(deals);
    return deals;
  }

  private async offerSetup(merchant: MerchantRecord): Promise<void> {
    this.isSetUp.set(await this.cloud.getNearpayActivation(merchant.schemaName));
    // Only open the set-up dialog if the user can still see this page. While the data was loading, the user may have
    // gone to another page, or an announcement may have covered this page.
    const isInSight = this.element.checkVisibility() && !this.element.closest('[inert]');
    if (this.isReady() && isInSight) await this.onboarding.navigateSetupModal(merchant);
  }
}

/**
 * Returns a signal that changes each time the user visits the page that contains this component, so that the banner can
 * load its data again. The value itself has no meaning; it is `undefined` before the first visit.
 */
function visitsOfOwnPage(): Signal<number | undefined> {
  const router = inject(Router);
  const path = `/${inject(ActivatedRoute).snapshot.url.join('/')}`;
  return toSignal(
    router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      filter(({ urlAfterRedirects }) => urlAfterRedirects.split('?')[0] === path),
      map(({ id }): number | undefined => id),
    ),
    { initialValue: router.currentNavigation() ? undefined : 0 },
  );
}
