import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import { defer, type Observable } from 'rxjs';
import { MonitoringConfig } from '../core/app-constants';
import { FeatureFlagService } from '../core/flags/feature-flag-service';
import { answerOf } from '../core/http/answer-of';
import { IdentityTokenService, type LoginCredentials } from '../core/identity/identity-token-service';
import { poolSettings } from '../core/identity/pool-settings';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { SignedInUser } from '../core/session/signed-in-user';
import { parseJson } from '../core/storage/parse-json';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { TerminalBinding } from '../core/terminal/terminal-binding';
import { environment } from '../environments/environment';
import { type FcmTokenRegistration, PushRegistration } from '../notifications/push-registration';
import { FLAGS_KEY } from '../platform/clouds/flag-client';
import { Monitoring } from '../platform/clouds/monitoring';
import { SupportChat } from '../platform/clouds/support-chat';
import { type PoolUser, UserPool } from '../platform/clouds/user-pool';
import { InactiveTabService } from '../registers/selling-session/inactive-tab-service';
import { ResetSharedState } from '../state/shared-state-actions';
import { OtherTabs } from './other-tabs';
import { SavedShopSettings } from './saved-shop-settings';

/** Thrown if the device has no storage space left to remember the new sign-in. */
export class DeviceFullError extends Error {
  override readonly name = 'DeviceFullError';
}

/** The time limits for two steps of a sign-out: disconnecting the card terminal, and saving the shop's settings. */
const [TERMINAL_LIMIT_MS, STORE_LIMIT_MS] = [2_000, 2_000];

/** A sign-out doesn't delete these values, because they belong to the device and not to the merchant. */
const keptKeys: readonly string[] = [
  LocalKey.language,
  LocalKey.FCMToken,
  LocalKey.visitedOfflineInfo,
  LocalKey.displayPrinterHint,
];

@Service()
export class AuthService {
  private readonly navigation = inject(NavController);
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly session = inject(SessionEvents);
  private readonly flags = inject(FeatureFlagService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly pushes = inject(PushRegistration);
  private readonly identity = inject(IdentityTokenService);
  private readonly userPool = inject(UserPool);
  private readonly otherTabs = inject(OtherTabs);
  private readonly setup = inject(SavedShopSettings);
  private readonly monitoring = inject(Monitoring);
  private readonly chat = inject(SupportChat);
  private readonly terminal = inject(TerminalBinding);

  /**
   * Checks the email and password with the sign-in server, and returns a token for requests to the back end. The token
   * isn't stored until `rememberSignIn` is called.
   */
  login(credentials: LoginCredentials): Observable<string> {
    return defer(() => this.identity.login(credentials));
  }

  /**
   * Stores the token and the credentials, so that the app can sign in by itself at its next start. If a different user
   * was signed in before, first deletes that user's data, such as the register, the cart and the card terminal.
   */
  async rememberSignIn(token: string, credentials: LoginCredentials): Promise<void> {
    const last = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    const isSomebodyElse = last?.email.toLowerCase() !== credentials.email.toLowerCase();
    if (isSomebodyElse) await this.forgetLastUser();
    const signIn = { [SecureKey.idToken]: token, [SecureKey.creds]: JSON.stringify(credentials) };
    for (const [key, value] of Object.entries(signIn)) {
      await this.secureStorage.setItem(key, value);
      if ((await this.secureStorage.getItem(key)) !== value)
        throw new DeviceFullError('The device could not store the sign-in.');
    }
    // Call this only after the new sign-in has been stored. It cancels the previous user's requests, and their error
    // handlers must see that another user has signed in.
    this.identity.signedIn(token);
    if (isSomebodyElse) this.otherTabs.tellSignInEnded();
  }

  getAuthenticatedUser(): Promise<PoolUser | null> {
    return this.userPool.rememberedUser(poolSettings());
  }

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  deleteNotificationToken(body: FcmTokenRegistration): Observable<unknown> {
    return this.pushes.remove(body);
  }

  /**
   * Signs the user out and deletes the user's settings and credentials from this device. The local database stays,
   * because it contains sales that still have to be sent, and data that would otherwise have to be loaded again at the
   * next sign-in. The database isn't encrypted, so anyone who can read the device's files can read the sales.
   */
  async logout(): Promise<void> {
    this.pushes.end(await this.user.load());
    const isReleased = await this.sellingSession.releaseRegisterSession();
    (await this.getAuthenticatedUser())?.signOut();
    if (environment.enableIntercom) {
      this.chat.signOut().catch((error: unknown) => console.warn('The support chat sign-out failed.', error));
    }
    // Wait until the app has read the user's token into memory. The requests above still need the token, and the next
    // steps delete it from the device.
    await this.identity.whenTokenRestored();

    await this.forgetLastUser();
    await this.secureStorage.clearStorage();
    if (!isReleased) await this.sellingSession.initial();
    // Clear everything in the local storage except `keptKeys`. Deleting only the keys in `LocalKey` wouldn't be enough,
    // because some services use keys that aren't listed there.
    const kept = keptKeys.map((key) => [key, this.storage.getItem(key)] as const);
    this.storage.clearStorage();
    for (const [key, value] of kept) {
      if (value !== null) this.storage.setItem(key, value);
    }

    this.otherTabs.tellSignInEnded();
    void this.flags.identifyUser();
    await this.navigation.navigateRoot('/auth/login', { replaceUrl: true });
  }

  handleDatadog(record: MerchantRecord): void {
    if (!environment.enableDatadog) return;
    this.monitoring.start(MonitoringConfig);
    this.monitoring.setUser({ id: record.id, email: record.email, plan: record.VelmoAccountSubscription });
  }

  /**
   * Deletes the last user's data from this device's local and secure storage. Keeps the values that belong to the
   * device and not to the user, such as the language.
   */
  private async forgetLastUser(): Promise<void> {
    // Free the card terminal first, because this needs the terminal's token, which is deleted below.
    await answerOf(this.terminal.release(), TERMINAL_LIMIT_MS).catch((error: unknown) =>
      console.warn('The last user’s card terminal could not be disconnected in time.', error),
    );
    const user = await this.user.load();
    if (user) {
      await answerOf(this.setup.keep(user), STORE_LIMIT_MS).catch((error: unknown) =>
        console.error('The shop’s settings could not be saved for the next sign-in.', error),
      );
    }
    this.identity.signedOut();
    this.session.signedOut.next();
    this.store.dispatch(new ResetSharedState());
    for (const key of [...Object.values(LocalKey), FLAGS_KEY]) {
      if (!keptKeys.includes(key)) this.storage.removeItem(key);
    }
    const secrets = Object.values(SecureKey).filter((key) => key !== SecureKey.sellingSessionToken);
    await Promise.all(secrets.map((key) => this.secureStorage.removeItem(key)));
  }
}
