import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { filter, firstValueFrom, merge, skip } from 'rxjs';
import { ErrorMessages } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import {
  IdentityTokenService,
  type LoginCredentials,
  SignInCancelledError,
} from '../core/identity/identity-token-service';
import { SignInAgain } from '../core/identity/sign-in-again';
import { MessageService } from '../core/messages/message-service';
import { PaymentUnderWay } from '../core/session/payment-under-way';
import { SignedInUser } from '../core/session/signed-in-user';
import { parseJson } from '../core/storage/parse-json';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SecureKey } from '../core/storage/storage-keys';
import { injectText } from '../core/text/inject-text';
import { RetryDelay } from '../core/timing/retry-delay';
import { SignInRefusedError } from '../platform/clouds/user-pool';
import { AuthService } from './auth-service';
import { FirstPageService } from './first-page-service';
import { MerchantService } from './merchant-service';

/**
 * When the app starts, it signs the user in again. If this takes longer than two seconds, the first page opens anyway.
 */
const START_LIMIT_MS = 2_000;
const [FIRST_PAUSE_MS, MAX_PAUSE_MS] = [30_000, 600_000];

/** Signs the last user in again when the app starts. */
@Service()
export class StoredSignInService {
  private readonly router = inject(Router);
  private readonly navigation = inject(NavController);
  private readonly text = injectText();
  private readonly auth = inject(AuthService);
  private readonly merchant = inject(MerchantService);
  private readonly firstPage = inject(FirstPageService);
  private readonly identity = inject(IdentityTokenService);
  private readonly signInAgain = inject(SignInAgain);
  private readonly payment = inject(PaymentUnderWay);
  private readonly messages = inject(MessageService);
  private readonly secureStorage = inject(SecureStorageService);
  private readonly user = inject(SignedInUser);
  private readonly connection = inject(OnlineOfflineService);

  /**
   * Signs in with the stored credentials. If this takes too long, the app opens with the data from the last sign-in,
   * and the new sign-in continues in the background.
   */
  async initAutoLogin(): Promise<void> {
    const credentials = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    if (!credentials) {
      await this.leaveForLogin();
      return;
    }
    const { session } = await this.identity.whenTokenRestored();
    if (!this.connection.isOnline) await this.openWithoutSignIn(session);
    else setTimeout(() => void this.openWithoutSignIn(session), START_LIMIT_MS);
    void this.signInInBackground(credentials.email, session);
  }

  /**
   * Tries to sign in until the user is accepted or refused. If a server doesn't answer, tries again when the network
   * returns, and also after pauses that get longer each time.
   */
  private async signInInBackground(email: string, session: number): Promise<void> {
    const isOver = () => this.identity.current.session !== session;
    const pause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);
    let isRenewed = false;
    while (!isOver()) {
      try {
        if (this.connection.isOnline) {
          if (!isRenewed) await this.identity.renew();
          isRenewed = true;
          await this.merchant.completeSignIn(email);
          return;
        }
      } catch (error) {
        if (isOver() || error instanceof SignInCancelledError) return;
        if (error instanceof SignInRefusedError) {
          await this.onRefused(error);
          return;
        }
        console.warn('The sign-in could not be completed. The app uses the data of the last one.', error);
        await this.openWithoutSignIn(session);
      }
      const networkReturns = this.connection.connectionChanged.pipe(skip(1), filter(Boolean));
      await firstValueFrom(merge(networkReturns, pause.wait()));
    }
  }

  /**
   * Handles a sign-in that the server has refused, for example because the password has been changed:
   * - If the account has been disabled, signs the user out.
   * - If no page for signed-in users is open yet, opens the sign-in page.
   * - Otherwise, does nothing. The user can continue to work until a request needs a new sign-in.
   */
  private async onRefused({ message }: SignInRefusedError): Promise<void> {
    if (message === ErrorMessages.disabledUser) {
      await this.payment.whenOver();
      void this.messages.error(this.text(ErrorMessages.disabledUser));
      await this.auth.logout();
    } else if (!this.firstPage.isUserPageOpen) {
      await this.signInAgain.open();
    }
  }

  /**
   * Opens the app with the data from the last sign-in, so that the cashier can work without waiting for a new sign-in,
   * for example if there is no network.
   */
  private async openWithoutSignIn(session: number): Promise<void> {
    const isStored = (await this.user.load()) !== null;
    if (this.router.url !== '/' || this.identity.current.session !== session) return;
    if (isStored) await this.firstPage.open();
    else await this.leaveForLogin();
  }

  private async leaveForLogin(): Promise<void> {
    await this.navigation.navigateRoot('/auth/login', { replaceUrl: true });
  }
}
