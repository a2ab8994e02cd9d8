import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import {
  catchError,
  firstValueFrom,
  from,
  map,
  type Observable,
  of,
  Subject,
  switchMap,
  takeUntil,
  throwError,
  timeout,
} from 'rxjs';
import { AlertService } from '../../core/alert-service';
import { ErrorMessages } from '../../core/app-constants';
import { CommonService } from '../../core/common-service';
import { FeatureFlagService } from '../../core/feature-flag-service';
import { FeatureFlagStoreService } from '../../core/feature-flag-store-service';
import { ANSWER_LIMIT_MS, answerOf } from '../../core/http/answer-of';
import { LoaderService } from '../../core/loader-service';
import type { MerchantRecord, UserPermissionEntry } from '../../core/merchant-record';
import { parseJson } from '../../core/parse-json';
import { PermissionHelperService } from '../../core/permission-helper-service';
import { SecureStorageService } from '../../core/secure-storage-service';
import { SessionEvents } from '../../core/session-events';
import { SettingService } from '../../core/settings/setting-service';
import { SharedState } from '../../core/state/shared-state';
import { SetSubscribedApps } from '../../core/state/shared-state-actions';
import { LocalKey, SecureKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { environment } from '../../environments/environment';
import { FirebaseService } from '../../dashboard/notifications/firebase-service';
import { OnlineOfflineService } from '../../offline/online-offline-service';
import { Device } from '../../platform/device';
import { SessionRecording } from '../../platform/session-recording';
import { RegisterService } from '../../registers/register-service';
import { sellPageUrl } from '../../registers/sell-page-url';
import { InactiveTabService } from '../inactive-tab/inactive-tab-service';
import { AuthService, type FcmTokenRegistration, type LoginCredentials } from './auth-service';
import { IntercomService } from './intercom-service';

/** Whoever lacks it has no business at the till. */
const OPEN_POS = 'pos.sales_screen.open';

/** Signs the merchant's user in from the first answer to the first screen. */
@Service()
export class MerchantService {
  private readonly http = inject(HttpClient);
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly store = inject(Store);
  private readonly translate = inject(TranslateService);
  private readonly auth = inject(AuthService);
  private readonly alerts = inject(AlertService);
  private readonly common = inject(CommonService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly settings = inject(SettingService);
  private readonly registers = inject(RegisterService);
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

  /** The permission list at every completed sign-in. */
  readonly permissions = new Subject<readonly UserPermissionEntry[]>();

  private merchantDetails: MerchantRecord | undefined;
  private recordingStarted = false;

  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  /** The signed-in user with the merchant's locations, as far as these can be had. */
  getMerchantByEmail(email: string): Observable<MerchantRecord> {
    return this.http.get<MerchantRecord | null>('/api/merchants', { params: { email } }).pipe(
      timeout(ANSWER_LIMIT_MS),
      switchMap((record) => {
        if (!record) return throwError(() => new Error('The back end knows no merchant for this user.'));
        this.announceUser(record);
        return this.withLocations(record);
      }),
      map((record) => (this.merchantDetails = record)),
    );
  }

  /** The request that tells the back end where to send pushes, or nothing while a part of it is unknown. */
  setFCMTokenForNotification(merchantId: number | undefined): Observable<unknown> | undefined {
    const fcmToken = this.storage.getItem(LocalKey.FCMToken);
    const language = this.storage.getItem(LocalKey.language);
    if (!merchantId || !fcmToken || !language) return undefined;
    const body: FcmTokenRegistration = { merchantId, fcmToken, language };
    return this.http.post('/api/merchants/token', body);
  }

  getSettingOverview(): Observable<{ logoUrl?: string }> {
    return this.http.get<{ logoUrl?: string }>('/api/settings/overview');
  }

  /** At start: signs in again with the stored credentials. The sign-in goes on after this settles. */
  async initAutoLogin(): Promise<void> {
    const credentials = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    if (!credentials) {
      await this.leaveForLogin();
      return;
    }
    if (this.isOffline) await this.openWithoutSignIn();
    else void this.signInAgain(credentials);
  }

  /** Loads the subscribed apps and completes the sign-in. */
  async getAllSubscribedApps(): Promise<void> {
    try {
      await firstValueFrom(this.store.dispatch(new SetSubscribedApps()), { defaultValue: undefined });
    } catch (error) {
      await this.loader.hideLoader();
      throw error;
    }
    await this.handleUserAppSubscription();
  }

  /** Stores who is signed in, starts what runs for the user, and opens the first screen. */
  async handleUserAppSubscription(): Promise<void> {
    const record = this.merchantDetails;
    if (!record) throw new Error('No merchant is loaded.');

    this.storage.setItem(LocalKey.userSchema, JSON.stringify(record.schemaName));
    await this.secureStorage.setItem(SecureKey.user, JSON.stringify(record));
    this.storage.setItem(LocalKey.userPermissions, JSON.stringify(record.permissions));
    void this.cloud.authenicateUser(record);
    this.permissions.next(record.permissions ?? []);
    this.intercom.setupIntercom(record);
    // The booking at start may have gone out with an expired token.
    this.sellingSession.checkInactiveStatus();
    void this.navigateTo();
    // The flags of whoever was signed in before must not choose this user's back end.
    from(this.flags.identifyUser())
      .pipe(takeUntil(this.session.signedOut))
      .subscribe(() => this.flagStore.setFeatureFlag());
  }

  /** Opens the first screen, or stays on the page on which the app was reloaded. */
  async navigateTo(): Promise<void> {
    await this.registers.updateUserData();
    const path = window.location.pathname;
    if (path !== '/' && path !== '/auth/login') {
      await this.loader.dismissSpinner();
      const address = path + window.location.search;
      if (await this.router.navigateByUrl(address, { replaceUrl: true })) return;
      // An address from another version of the app, say: the first screen is never blank.
    }
    const target = this.firstScreen();
    await this.loader.hideLoader();
    await this.loader.dismissSpinner();
    await this.navigation.navigateRoot(target, { replaceUrl: true });
  }

  /** Whether the user may open the till; whoever may not is signed out and told. */
  async requirePosPermission(record: MerchantRecord): Promise<boolean> {
    if (record.permissions?.some(({ eventPath }) => eventPath === OPEN_POS)) return true;
    await this.auth.logout();
    await this.loader.hideLoader();
    await this.loader.dismissSpinner();
    await this.promptPosNotPermitted();
    return false;
  }

  async promptPosNotPermitted(): Promise<void> {
    await this.secureStorage.removeItem(SecureKey.idToken);
    const text = (key: string) => this.translate.instant(key) as string;
    await this.alerts.showAlert({
      header: text('No Permission'),
      message: text('You don’t have a permission on POS, please contact system admin'),
      cssClass: 'velmo-alert-type-1',
      buttons: [
        { text: text('Close'), role: 'cancel', cssClass: 'secondary', id: 'cancel-button' },
        {
          text: text('Open Web Platform'),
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

  private async signInAgain(credentials: LoginCredentials): Promise<void> {
    let record: MerchantRecord;
    try {
      const token = await answerOf(this.auth.login(credentials));
      await this.auth.rememberSignIn(token, credentials);
      record = await firstValueFrom(this.getMerchantByEmail(credentials.email.toLowerCase()));
    } catch (error) {
      await this.onFailedSignIn(error);
      return;
    }
    if (await this.requirePosPermission(record)) await this.getAllSubscribedApps();
  }

  /** A refusal ends the sign-in. Where there was no answer, the till opens all the same. */
  private async onFailedSignIn(error: unknown): Promise<void> {
    if (!isRefusal(error)) {
      await this.openWithoutSignIn();
      return;
    }
    if (error.message === ErrorMessages.disabledUser) {
      void this.common.errorMessage(this.translate.instant(ErrorMessages.disabledUser) as string);
      await this.auth.logout();
    } else {
      await this.leaveForLogin();
    }
    await this.loader.hideLoader();
    await this.loader.dismissSpinner();
  }

  /** Goes on with what the last sign-in stored: a shop has to sell while a service is down. */
  private async openWithoutSignIn(): Promise<void> {
    if (await this.secureStorage.getItem(SecureKey.user)) {
      await this.navigateTo();
      return;
    }
    void this.common.failureMessage();
    await this.leaveForLogin();
  }

  private async leaveForLogin(): Promise<void> {
    await this.loader.dismissSpinner();
    await this.navigation.navigateRoot('/auth/login', { replaceUrl: true });
  }

  private firstScreen(): string {
    // The dashboard opens first for whoever may see it, from the day the app has one.
    const hasDashboard = this.router.config.some(({ path }) => path === 'app-dashboard');
    if (hasDashboard && this.permissionHelper.checkDashboardPermission(this.isExpenseInstalled())) {
      return '/app-dashboard';
    }
    if (!this.storage.getItem(LocalKey.registerId)) return '/select-location-register';
    return sellPageUrl(this.storage);
  }

  isExpenseInstalled(): boolean {
    if (this.isOffline) {
      const details = parseJson<{ isExpenseInstalled?: boolean }>(
        this.storage.getItem(LocalKey.dashboardDetails),
      );
      return details?.isExpenseInstalled ?? false;
    }
    return this.permissionHelper.isExpenseAppInstalled(
      this.store.selectSnapshot(SharedState.getSubscribedApps),
    );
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

  private withLocations(record: MerchantRecord): Observable<MerchantRecord> {
    return this.settings.getAllStockLocations().pipe(
      timeout(ANSWER_LIMIT_MS),
      map((locations) => (Array.isArray(locations) ? { ...record, locations } : record)),
      catchError((error: unknown) => {
        console.warn('The merchant’s locations are missing until the next sign-in.', error);
        return of(record);
      }),
    );
  }
}

const refusals: readonly unknown[] = [
  'NotAuthorizedException',
  'UserNotFoundException',
  'UserNotConfirmedException',
  'PasswordResetRequiredException',
];

/** The pool said no. Everything else, a lost network included, is no answer. */
function isRefusal(error: unknown): error is { message: string } {
  return typeof error === 'object' && error !== null && 'code' in error && refusals.includes(error.code);
}
