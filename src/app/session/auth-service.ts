import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Store } from '@ngxs/store';
import { defer, type Observable } from 'rxjs';
import { MonitoringConfig } from '../../core/app-constants';
import { FeatureFlagService } from '../../core/feature-flag-service';
import type { MerchantRecord } from '../../core/merchant-record';
import { parseJson } from '../../core/parse-json';
import { SecureStorageService } from '../../core/secure-storage-service';
import { SessionEvents } from '../../core/session-events';
import { ResetSharedState } from '../../core/state/shared-state-actions';
import { LocalKey, SecureKey } from '../../core/storage-keys';
import { StorageService } from '../../core/storage-service';
import { environment } from '../../environments/environment';
import { Device } from '../../platform/device';
import { Monitoring } from '../../platform/monitoring';
import { SupportChat } from '../../platform/support-chat';
import { type PoolUser, UserPool, type UserPoolSettings } from '../../platform/user-pool';
import { InactiveTabService } from '../inactive-tab/inactive-tab-service';

/** The sign-in form as typed. Kept encrypted, for the automatic sign-in at the next start. */
export interface LoginCredentials {
  readonly email: string;
  readonly password: string;
}

/** Registers or forgets this device for pushes to a user. */
export interface FcmTokenRegistration {
  readonly merchantId: number | '';
  readonly fcmToken: string | null;
  readonly language: string | null;
}

/** What survives a sign-out: it belongs to the device, not to the merchant. */
const keptKeys: readonly string[] = [LocalKey.language, LocalKey.FCMToken, LocalKey.visitedOfflineInfo];

@Service()
export class AuthService {
  private readonly http = inject(HttpClient);
  private readonly navigation = inject(NavController);
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly session = inject(SessionEvents);
  private readonly flags = inject(FeatureFlagService);
  private readonly sellingSession = inject(InactiveTabService);
  private readonly device = inject(Device);
  private readonly userPool = inject(UserPool);
  private readonly monitoring = inject(Monitoring);
  private readonly chat = inject(SupportChat);

  /** Gives the identity token. Stores nothing. */
  login({ email, password }: LoginCredentials): Observable<string> {
    return defer(() => this.userPool.signIn(poolSettings(), email.toLowerCase(), password));
  }

  /**
   * Keeps what the next start signs in with. An expired sign-in may be followed by somebody else's: they
   * must not find the register, the cart or the card terminal of the one before.
   */
  async rememberSignIn(token: string, credentials: LoginCredentials): Promise<void> {
    const last = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    if (last?.email.toLowerCase() !== credentials.email.toLowerCase()) await this.forgetLastUser();
    await this.secureStorage.setItem(SecureKey.idToken, token);
    await this.secureStorage.setItem(SecureKey.creds, JSON.stringify(credentials));
  }

  getAuthenticatedUser(): Promise<PoolUser | null> {
    return this.userPool.rememberedUser(poolSettings());
  }

  deleteNotificationToken(body: FcmTokenRegistration): Observable<unknown> {
    return this.http.delete('/api/merchants/token', { body });
  }

  /** Signs out and leaves nothing of the merchant behind but the sales that still wait for upload. */
  async logout(): Promise<void> {
    const user = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
    this.forgetPushToken(user);
    await this.sellingSession.releaseRegisterSession();
    (await this.getAuthenticatedUser())?.signOut();
    if (environment.enableIntercom) {
      this.chat.signOut().catch((error: unknown) => console.warn('The support chat keeps its user.', error));
    }
    // The requests above take the token from the secure store, which answers in order: once this
    // read is through, so are theirs.
    await this.secureStorage.getItem(SecureKey.idToken);

    await this.forgetLastUser();
    // The rest was written under names that only their writers know.
    const kept = keptKeys.map((key) => [key, this.storage.getItem(key)] as const);
    this.storage.clearStorage();
    for (const [key, value] of kept) {
      if (value !== null) this.storage.setItem(key, value);
    }

    void this.flags.identifyUser();
    await this.navigation.navigateRoot('/auth/login', { replaceUrl: true });
  }

  handleDatadog(record: MerchantRecord): void {
    if (!environment.enableDatadog) return;
    this.monitoring.start(MonitoringConfig);
    this.monitoring.setUser({ id: record.id, email: record.email, plan: record.VelmoAccountSubscription });
  }

  private async forgetLastUser(): Promise<void> {
    this.session.signedOut.next();
    this.store.dispatch(new ResetSharedState());
    for (const key of Object.values(LocalKey)) {
      if (!keptKeys.includes(key)) this.storage.removeItem(key);
    }
    await this.secureStorage.clearStorage();
  }

  private forgetPushToken(user: MerchantRecord | null): void {
    if (this.device.isDesktop) return;
    this.deleteNotificationToken({
      merchantId: user?.id ?? '',
      fcmToken: this.storage.getItem(LocalKey.FCMToken),
      language: this.storage.getItem(LocalKey.language),
    }).subscribe({ error: (error: unknown) => console.warn('This device may still receive pushes.', error) });
  }
}

function poolSettings(): UserPoolSettings {
  return {
    userPoolId: environment.userPoolId,
    clientId: environment.clientId,
    endpoint: environment.userPoolEndpoint,
  };
}
