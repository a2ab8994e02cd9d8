import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { firstValueFrom, type Observable, Subject, switchMap, throwError, timeout } from 'rxjs';
import { PermissionKey } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { ANSWER_LIMIT_MS, answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../core/http/answer-of';
import { inBackground } from '../core/http/back-end-request';
import { IdentityTokenService, SignInCancelledError } from '../core/identity/identity-token-service';
import { AlertService } from '../core/messages/alert-service';
import { LoaderService } from '../core/messages/loader-service';
import { MerchantLocations } from '../core/session/merchant-locations';
import type { MerchantRecord, UserPermissionEntry } from '../core/session/merchant-record';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { SignedInUser } from '../core/session/signed-in-user';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { WebPages } from '../core/web-pages';
import { environment } from '../environments/environment';
import { PushRegistration } from '../notifications/push-registration';
import { SubscribedApps } from '../state/subscribed-apps';
import { AuthService, DeviceFullError } from './auth-service';
import { FirstPageService } from './first-page-service';
import { SavedShopSettings } from './saved-shop-settings';
import { UserServices } from './user-services';

/** Completes a sign-in after the password has been accepted: loads the user's data and opens the first page. */
@Service()
export class MerchantService {
  private readonly http = inject(HttpClient);
  private readonly text = injectText();
  private readonly auth = inject(AuthService);
  private readonly identity = inject(IdentityTokenService);
  private readonly payment = inject(PaymentUnderWay);
  private readonly alerts = inject(AlertService);
  private readonly webPages = inject(WebPages);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly locations = inject(MerchantLocations);
  private readonly apps = inject(SubscribedApps);
  private readonly pushes = inject(PushRegistration);
  private readonly connection = inject(OnlineOfflineService);
  private readonly setup = inject(SavedShopSettings);
  private readonly userServices = inject(UserServices);
  private readonly firstPage = inject(FirstPageService);

  /** Emits the user's permissions whenever a user has signed in. */
  readonly permissions = new Subject<readonly UserPermissionEntry[]>();

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  get isOffline(): boolean {
    return !this.connection.isOnline;
  }

  /**
   * Loads the user's data, checks whether the user may use the app, and opens the first page. Calls `onLoaded` as soon
   * as the user's record is loaded. Rejects with a `SignInCancelledError` if the user signs out, or a different user
   * signs in, before all this is done.
   */
  async completeSignIn(email: string, onLoaded?: (record: MerchantRecord) => void): Promise<void> {
    const step = this.stepRunner();
    const record = await step(firstValueFrom(this.getMerchantByEmail(email.toLowerCase())));
    onLoaded?.(record);
    if (!mayUseApp(record)) {
      await this.rejectUser();
      return;
    }
    await step(this.getAllSubscribedApps());
    await step(this.handleUserAppSubscription(record));
    this.permissions.next(record.permissions ?? []);
    this.userServices.start(record);
    if (!this.firstPage.isUserPageOpen) await this.navigateTo();
  }

  /**
   * Loads the data of the user with this email, together with the merchant's shops and other stock locations. If the
   * locations can't be loaded, uses the last known ones.
   */
  getMerchantByEmail(email: string): Observable<MerchantRecord> {
    const options = { params: { email }, context: inBackground() };
    return this.http.get<MerchantRecord | null>('/api/merchants', options).pipe(
      timeout(ANSWER_LIMIT_MS),
      switchMap((record) => {
        if (!record) return throwError(() => new Error('The back end has no merchant for this user.'));
        this.userServices.onUserLoaded(record);
        return this.locations.addTo(record);
      }),
    );
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  setFCMTokenForNotification(merchantId: number | undefined): Observable<unknown> | undefined {
    return this.pushes.add(merchantId);
  }

  getSettingOverview(): Observable<{ logoUrl?: string }> {
    return this.http.get<{ logoUrl?: string }>('/api/settings/overview', { context: inBackground() });
  }

  getAllSubscribedApps(): Promise<void> {
    return this.apps.load();
  }

  /**
   * Stores the user's record and permissions on the device. Also stores whether the merchant has a subscription to the
   * expenses app. Then restores the shop's settings that were saved at the last sign-out. Rejects with a
   * `DeviceFullError` if the device has no space for the user's record.
   */
  async handleUserAppSubscription(record: MerchantRecord): Promise<void> {
    this.storage.setItem(LocalKey.userSchema, JSON.stringify(record.schemaName));
    this.storage.setItem(LocalKey.userPermissions, JSON.stringify(record.permissions));
    this.apps.storeForDashboard();
    await this.user.store(record);
    // Stop the sign-in if the user's record couldn't be stored, which probably means that the device is full. Without
    // the record, none of the pages for signed-in users would open.
    if (!this.user.current()) throw new DeviceFullError('The device could not store the user’s record.');
    await answerOf(this.setup.restore(record), OPTIONAL_ANSWER_LIMIT_MS).catch((error: unknown) =>
      console.error('The shop’s saved settings could not be restored.', error),
    );
  }

  navigateTo(): Promise<void> {
    return this.firstPage.open();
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
          handler: () => void this.webPages.open(environment.webPlatformUrl),
        },
      ],
    });
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  handleFullStory(record: MerchantRecord | undefined): void {
    this.userServices.record(record);
  }

  /** Signs out a user who doesn't have the permission to use the app, and explains why. */
  private async rejectUser(): Promise<void> {
    await this.payment.whenOver();
    await this.auth.logout();
    await this.loader.hideLoader();
    await this.promptPosNotPermitted();
  }

  /**
   * Returns a function that awaits one step of the sign-in. The returned function rejects if the user has signed out or
   * signed in again in the meantime, so that the remaining steps don't run.
   */
  private stepRunner(): <T>(work: Promise<T>) => Promise<T> {
    const { session } = this.identity.current;
    return async (work) => {
      const result = await work;
      if (this.identity.current.session !== session)
        throw new SignInCancelledError('The user has signed out or signed in again.');
      return result;
    };
  }
}

function mayUseApp({ permissions }: MerchantRecord): boolean {
  return permissions?.some(({ eventPath }) => eventPath === PermissionKey.OPEN_POS) ?? false;
}
