import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import {
  firstValueFrom,
  from,
  type Observable,
  Subject,
  switchMap,
  takeUntil,
  throwError,
  timeout,
} from 'rxjs';
import { PermissionKey } from '../core/app-constants';
import { AlertService } from '../core/messages/alert-service';
import { CommonService } from '../core/common-service';
import { FeatureFlagService } from '../core/flags/feature-flag-service';
import { FeatureFlagStoreService } from '../core/flags/feature-flag-store-service';
import { ANSWER_LIMIT_MS, answerOf } from '../core/http/answer-of';
import { inBackground } from '../core/http/back-end-request';
import { IdentityTokenService, SignInOverError } from '../core/identity/identity-token-service';
import { LoaderService } from '../core/messages/loader-service';
import type { MerchantRecord, UserPermissionEntry } from '../core/session/merchant-record';
import { parseJson } from '../core/storage/parse-json';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SessionEvents } from '../core/session/session-events';
import { SignedInUser } from '../core/session/signed-in-user';
import { SettingService, type StockLocation } from '../core/settings/setting-service';
import { SharedState } from '../state/shared-state';
import { SetSubscribedApps } from '../state/shared-state-actions';
import { LocalKey, SecureKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { environment } from '../environments/environment';
import { FirebaseService } from '../notifications/firebase-service';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { Device } from '../platform/device/device';
import { SessionRecording } from '../platform/clouds/session-recording';
import { sellPageUrl } from '../registers/sell-page-url';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { AuthService, type FcmTokenRegistration } from './auth-service';
import { IntercomService } from './intercom-service';
import { KeptSetup } from './kept-setup';

/** What the first screen can do without holds it up no longer. */
const SIDE_ANSWER_LIMIT_MS = 5_000;

/** What the dashboard has to know without a network. */
interface DashboardDetails {
  readonly isExpenseInstalled?: boolean;
}

/** Signs the merchant's user in from the pool's yes to the first screen. */
@Service()
export class MerchantService {
  private readonly http = inject(HttpClient);
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly store = inject(Store);
  private readonly text = injectText();
  private readonly auth = inject(AuthService);
  private readonly identity = inject(IdentityTokenService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly alerts = inject(AlertService);
  private readonly common = inject(CommonService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly settings = inject(SettingService);
  private readonly permissionHelper = inject(PermissionHelperService);
  private readonly intercom = inject(IntercomService);
  private readonly flags = inject(FeatureFlagService);
  private readonly flagStore = inject(FeatureFlagStoreService);
  private readonly cloud = inject(FirebaseService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly connection = inject(OnlineOfflineService);
  private readonly device = inject(Device);
  private readonly recording = inject(SessionRecording);
  private readonly session = inject(SessionEvents);
  private readonly setup = inject(KeptSetup);

  /** The permission list at every completed sign-in. */
  readonly permissions = new Subject<readonly UserPermissionEntry[]>();

  private recordingStarted = false;
  private opening: Promise<void> | undefined;

  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  /**
   * What follows the user pool's yes, in its order. `onLoaded` hears of the record before anybody else. Fails with
   * a `SignInOverError` where another sign-in or a sign-out comes in between.
   */
  async completeSignIn(email: string, onLoaded?: (record: MerchantRecord) => void): Promise<void> {
    const step = this.stepsOfThisSignIn();
    const record = await step(firstValueFrom(this.getMerchantByEmail(email.toLowerCase())));
    onLoaded?.(record);
    if (!mayOpenTill(record)) {
      await this.turnAway();
      return;
    }
    await step(this.getAllSubscribedApps());
    await step(this.handleUserAppSubscription(record));
    this.startCompanions(record);
    if (!this.isTillOpen) await this.navigateTo();
  }

  /** The signed-in user with the merchant's locations, as far as these can be had. */
  getMerchantByEmail(email: string): Observable<MerchantRecord> {
    const options = { params: { email }, context: inBackground() };
    return this.http.get<MerchantRecord | null>('/api/merchants', options).pipe(
      timeout(ANSWER_LIMIT_MS),
      switchMap((record) => {
        if (!record) return throwError(() => new Error('The back end knows no merchant for this user.'));
        this.announceUser(record);
        return this.withLocations(record);
      }),
    );
  }

  /** The merchant's locations, which the stored record lacks where the sign-in got no answer. */
  async findLocations(): Promise<readonly StockLocation[]> {
    const { session } = this.identity.current;
    const stored = await this.user.find();
    if (!stored) return [];
    const record = await this.withLocations(stored);
    if (!record.locations || this.identity.current.session !== session) return [];
    await this.user.keep(record);
    return record.locations;
  }

  /** The request that tells the back end where to send pushes, or nothing while a part of it is unknown. */
  setFCMTokenForNotification(merchantId: number | undefined): Observable<unknown> | undefined {
    const fcmToken = this.storage.getItem(LocalKey.FCMToken);
    const language = this.storage.getItem(LocalKey.language);
    if (!merchantId || !fcmToken || !language) return undefined;
    const body: FcmTokenRegistration = { merchantId, fcmToken, language };
    return this.http.post('/api/merchants/token', body, { context: inBackground() });
  }

  /** A page of a signed-in user is open. Before the first page there is "/". */
  get isTillOpen(): boolean {
    return this.router.url !== '/' && !this.router.url.startsWith('/auth/');
  }

  getSettingOverview(): Observable<{ logoUrl?: string }> {
    return this.http.get<{ logoUrl?: string }>('/api/settings/overview', { context: inBackground() });
  }

  /** Without an answer the last known apps hold. */
  async getAllSubscribedApps(): Promise<void> {
    const loaded = firstValueFrom(this.store.dispatch(new SetSubscribedApps()), { defaultValue: undefined });
    await answerOf(loaded, SIDE_ANSWER_LIMIT_MS).catch((error: unknown) =>
      console.warn('The subscribed apps may be old.', error),
    );
  }

  /** Stores who is signed in. */
  async handleUserAppSubscription(record: MerchantRecord): Promise<void> {
    this.storage.setItem(LocalKey.userSchema, JSON.stringify(record.schemaName));
    this.storage.setItem(LocalKey.userPermissions, JSON.stringify(record.permissions));
    const details: DashboardDetails = { isExpenseInstalled: this.isExpenseInstalled() };
    this.storage.setItem(LocalKey.dashboardDetails, JSON.stringify(details));
    await this.user.keep(record);
    await answerOf(this.setup.bringBack(record), SIDE_ANSWER_LIMIT_MS).catch((error: unknown) =>
      console.error('The printers have to be added again.', error),
    );
  }

  /**
   * Opens the first screen, or stays on the page on which the app was reloaded. Of two calls at once, each of
   * which would cancel the other's navigation, the second joins the first.
   */
  navigateTo(): Promise<void> {
    return (this.opening ??= this.openPage().finally(() => (this.opening = undefined)));
  }

  private async openPage(): Promise<void> {
    await this.loader.hideLoader();
    const { pathname, search } = window.location;
    if (pathname !== '/' && !/^\/auth(\/|$)/.test(pathname)) {
      const address = pathname + search;
      if (await this.router.navigateByUrl(address, { replaceUrl: true })) return;
      // An address from another version of the app, say: the first screen is never blank.
    }
    await this.navigation.navigateRoot(this.firstPage(), { replaceUrl: true });
  }

  /** Where this user begins. */
  firstPage(): string {
    if (this.mayOpenDashboard()) return '/app-dashboard';
    if (!this.storage.getItem(LocalKey.registerId)) return '/select-location-register';
    return sellPageUrl(this.storage);
  }

  async promptPosNotPermitted(): Promise<void> {
    await this.secureStorage.removeItem(SecureKey.idToken);
    await this.alerts.showAlert({
      header: this.text('No Permission'),
      message: this.text('You don’t have a permission on POS, please contact system admin'),
      cssClass: 'velmo-alert-type-1',
      buttons: [
        { text: this.text('Close'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        {
          text: this.text('Open Web Platform'),
          id: 'confirm-button',
          handler: () =>
            void this.common.openUrl(environment.webPlatformUrl, this.storage.getItem(LocalKey.language)),
        },
      ],
    });
  }

  handleFullStory(record: MerchantRecord | undefined): void {
    if (!this.recordingStarted) {
      this.recording.start(environment.fullStoryOrgId, !environment.enableFullStory);
      this.recordingStarted = true;
    }
    if (record) {
      this.recording.identify({ id: String(record.id), displayName: record.name, email: record.email });
    } else {
      this.recording.makeAnonymous();
    }
  }

  /** Whoever may not open the till is signed out and told. */
  private async turnAway(): Promise<void> {
    await this.payment.whenOver();
    await this.auth.logout();
    await this.loader.hideLoader();
    await this.promptPosNotPermitted();
  }

  /** Lets no step go on for a user who has left meanwhile. */
  private stepsOfThisSignIn(): <T>(work: Promise<T>) => Promise<T> {
    const { session } = this.identity.current;
    return async (work) => {
      const result = await work;
      if (this.identity.current.session !== session) throw new SignInOverError('Somebody else signs in.');
      return result;
    };
  }

  mayOpenDashboard(): boolean {
    return this.permissionHelper.checkDashboardPermission(this.isExpenseInstalled());
  }

  isExpenseInstalled(): boolean {
    if (this.isOffline) {
      const details = parseJson<DashboardDetails>(this.storage.getItem(LocalKey.dashboardDetails));
      return details?.isExpenseInstalled ?? false;
    }
    return this.permissionHelper.isExpenseAppInstalled(
      this.store.selectSnapshot(SharedState.getSubscribedApps),
    );
  }

  /** Starts what runs for the signed-in user. None of it is waited for. */
  private startCompanions(record: MerchantRecord): void {
    void this.cloud.authenicateUser(record);
    this.permissions.next(record.permissions ?? []);
    this.intercom.setupIntercom(record);
    this.sellingSession.checkInactiveStatus();
    // The flags of whoever was signed in before must not choose this user's back end.
    from(this.flags.identifyUser())
      .pipe(takeUntil(this.session.signedOut))
      .subscribe(() => this.flagStore.setFeatureFlag());
  }

  /** Tells the services that accompany the user who it is. None of them is waited for. */
  private announceUser(record: MerchantRecord): void {
    if (!this.device.isDesktop) {
      this.setFCMTokenForNotification(record.id)?.subscribe({
        error: (error: unknown) => console.warn('This device gets no pushes for now.', error),
      });
    }
    this.handleFullStory(record);
    this.auth.handleDatadog(record);
  }

  /** Without an answer the locations known before hold. */
  private async withLocations(record: MerchantRecord): Promise<MerchantRecord> {
    try {
      const answer = this.settings.getAllStockLocations(inBackground());
      const locations = await answerOf(answer, SIDE_ANSWER_LIMIT_MS);
      if (Array.isArray(locations)) return { ...record, locations };
    } catch (error) {
      console.warn('The merchant’s locations can’t be loaded now.', error);
    }
    const known = await this.user.find();
    return known?.schemaName === record.schemaName ? { ...record, locations: known.locations } : record;
  }
}

/** Whoever may not has no business at the till. */
function mayOpenTill({ permissions }: MerchantRecord): boolean {
  return permissions?.some(({ eventPath }) => eventPath === PermissionKey.OPEN_POS) ?? false;
}
