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
import { parseJson } from '../core/storage/parse-json';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SessionEvents } from '../core/session/session-events';
import { SignedInUser } from '../core/session/signed-in-user';
import { ResetSharedState } from '../state/shared-state-actions';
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
import { KeptSetup } from './kept-setup';
import { OtherTabs } from './other-tabs';

/** What was stored isn't there afterwards: the device has no room left. */
export class DeviceFullError extends Error {
  override readonly name = 'DeviceFullError';
}

/** A terminal that can’t be reached, or a database that doesn't open, holds nobody up for longer. */
const [TERMINAL_LIMIT_MS, STORE_LIMIT_MS] = [2_000, 2_000];

/** What survives a sign-out: it belongs to the device, not to the merchant. */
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
  private readonly setup = inject(KeptSetup);
  private readonly monitoring = inject(Monitoring);
  private readonly chat = inject(SupportChat);
  private readonly terminal = inject(TerminalBinding);

  /** Gives the identity token. Stores nothing. */
  login(credentials: LoginCredentials): Observable<string> {
    return defer(() => this.identity.login(credentials));
  }

  /**
   * Keeps what the next start signs in with. An expired sign-in may be followed by somebody else's: they
   * must not find the register, the cart or the card terminal of the one before.
   */
  async rememberSignIn(token: string, credentials: LoginCredentials): Promise<void> {
    const last = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    const isSomebodyElse = last?.email.toLowerCase() !== credentials.email.toLowerCase();
    if (isSomebodyElse) await this.forgetLastUser();
    await this.secureStorage.setItem(SecureKey.idToken, token);
    await this.secureStorage.setItem(SecureKey.creds, JSON.stringify(credentials));
    if ((await this.secureStorage.getItem(SecureKey.idToken)) !== token) {
      throw new DeviceFullError('The device has not kept the sign-in.');
    }
    // Last: whoever still works for the user before finds the new one in the store first, and stops.
    this.identity.signedIn(token);
    if (isSomebodyElse) this.otherTabs.tellSignInEnded();
  }

  getAuthenticatedUser(): Promise<PoolUser | null> {
    return this.userPool.rememberedUser(poolSettings());
  }

  deleteNotificationToken(body: FcmTokenRegistration): Observable<unknown> {
    return this.pushes.remove(body);
  }

  /**
   * Signs out and forgets the merchant, but for the device's database: there wait sales for their upload, and what
   * the shop has set up for its next user. The products and customers beside them stay too, unencrypted, so that the
   * next sign-in doesn't load them all again. Other merchants get a database of their own, but whoever can read this
   * device's files can read them.
   */
  async logout(): Promise<void> {
    this.pushes.end(await this.user.find());
    const isReleased = await this.sellingSession.releaseRegisterSession();
    (await this.getAuthenticatedUser())?.signOut();
    if (environment.enableIntercom) {
      this.chat.signOut().catch((error: unknown) => console.warn('The support chat keeps its user.', error));
    }
    // The requests above are sent with the token: once this is through, so are they.
    await this.identity.whenFound();

    await this.forgetLastUser();
    await this.secureStorage.clearStorage();
    if (!isReleased) await this.sellingSession.initial();
    // The rest was written under names that only their writers know.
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

  /** The device stays the same one to the back end. */
  private async forgetLastUser(): Promise<void> {
    // Its token is about to go: after that no other till could connect the terminal.
    await answerOf(this.terminal.release(), TERMINAL_LIMIT_MS).catch((error: unknown) =>
      console.warn('The card terminal has not answered.', error),
    );
    const user = await this.user.find();
    if (user) {
      await answerOf(this.setup.keep(user), STORE_LIMIT_MS).catch((error: unknown) =>
        console.error('What the shop has set up is not kept.', error),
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
