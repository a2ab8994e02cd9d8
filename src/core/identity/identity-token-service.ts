import { inject, Service } from '@angular/core';
import { from, map, merge, Subject } from 'rxjs';
import { SignInRefusedError, UserPool } from '../../platform/clouds/user-pool';
import { answerOf } from '../http/answer-of';
import { parseJson } from '../storage/parse-json';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';
import { poolSettings } from './pool-settings';
import {
  afterEvent,
  type Remedy,
  remedyFor,
  type RequestSignIn,
  signedOut,
  type SignInEvent,
} from './token-renewal';

/**
 * The email and password from the sign-in form. The app stores them encrypted and uses them to renew an expired
 * sign-in.
 */
export interface LoginCredentials {
  readonly email: string;
  readonly password: string;
}

/** Thrown by an unfinished sign-in or token renewal if the user signs out or signs in again. */
export class SignInCancelledError extends Error {
  override readonly name = 'SignInCancelledError';
}

/**
 * Holds the identity token for requests, and renews it with the stored credentials. Requests that need a new token at
 * the same time share one renewal.
 */
@Service()
export class IdentityTokenService {
  private readonly userPool = inject(UserPool);
  private readonly secureStorage = inject(SecureStorageService);

  private state = signedOut;
  private readonly sessionOver = new Subject<void>();
  private renewal: Promise<void> | undefined;
  private poolKnown: Promise<unknown> = Promise.resolve();
  /** Restores the token that was stored when the app last ran. */
  private readonly found = this.secureStorage.getItem(SecureKey.idToken).then((token) => {
    if (token !== null && this.state === signedOut) this.move({ name: 'signed in', token });
  });

  /**
   * The token for the next request, and the session that the token belongs to. A new session begins whenever a user
   * signs in or out.
   */
  get current(): RequestSignIn {
    return this.state;
  }

  /**
   * Waits until the token from the last run of the app has been read from the device. Then returns the token for the
   * next request, and the session that the token belongs to.
   */
  async whenTokenRestored(): Promise<RequestSignIn> {
    await this.found;
    return this.state;
  }

  /**
   * Makes all sign-ins wait until the promise settles. The app calls this method while it loads the remote
   * configuration, because the configuration says which server checks the passwords.
   */
  delaySignInsUntil(poolKnown: Promise<unknown>): void {
    this.poolKnown = poolKnown;
  }

  /** Gets a new token from the sign-in server. The caller has to store the token. */
  async login({ email, password }: LoginCredentials): Promise<string> {
    await this.poolKnown;
    return this.userPool.signIn(poolSettings(), email.toLowerCase(), password);
  }

  /**
   * Starts using the token of a user who has just signed in. Cancels a renewal that is still running for the previous
   * sign-in.
   */
  signedIn(token: string): void {
    this.move({ name: 'signed in', token });
    this.endSession();
  }

  signedOut(): void {
    this.move({ name: 'signed out' });
    this.endSession();
  }

  /**
   * Renews the token with the stored credentials. If a renewal is already running, waits for that renewal instead of
   * starting another one. Rejects if the token can't be renewed.
   */
  renew(): Promise<void> {
    if (this.renewal) return this.renewal;
    const renewal = this.found
      .then(() => this.askPool())
      .finally(() => {
        if (this.renewal === renewal) this.renewal = undefined;
      });
    return (this.renewal = renewal);
  }

  /**
   * Decides what to do about a request that the back end has answered with 401. If the token may have expired, this
   * method renews the token before it decides.
   *
   * If the sign-in server has just failed to answer, only the test request of `BackEndReach` (`isProbe`) asks it again.
   * Otherwise, the app would stay offline for up to a minute after the network is back.
   */
  async remedyFor(sent: RequestSignIn, isProbe = false): Promise<Remedy> {
    const remedy = remedyFor(this.state, sent, isProbe ? Infinity : Date.now());
    if (remedy !== 'renew') return remedy;
    // Don't throw an error if the renewal fails. `remedyFor` then decides what to do next, such as asking the user to
    // sign in.
    await this.renew().catch((error: unknown) => console.warn('The sign-in could not be renewed.', error));
    const next = remedyFor(this.state, sent, Date.now());
    // Renew the sign-in only once for each refused request. If `remedyFor` suggests another renewal, return "none", and
    // the request fails.
    return next === 'renew' ? 'none' : next;
  }

  /**
   * Call this when the back end refuses a token that has just been renewed. The app then doesn't renew the token again,
   * but asks the user to sign in.
   */
  reportRefusedToken({ session, token }: RequestSignIn): void {
    this.move({ name: 'token refused', session, token });
  }

  private async askPool(): Promise<void> {
    const { session, pool } = this.state;
    if (pool.name === 'refused')
      throw new SignInRefusedError('The user pool has refused the stored credentials.');
    this.move({ name: 'pool asked' });
    try {
      const token = await this.answerInSession(this.loginAgain());
      this.move({ name: 'renewed', session, token });
      await this.secureStorage.setItem(SecureKey.idToken, token);
    } catch (error) {
      const isRefused = error instanceof SignInRefusedError;
      this.move(
        isRefused ? { name: 'pool refused', session } : { name: 'pool silent', session, now: Date.now() },
      );
      throw error;
    }
  }

  private async loginAgain(): Promise<string> {
    const credentials = parseJson<LoginCredentials>(await this.secureStorage.getItem(SecureKey.creds));
    if (!credentials) throw new SignInRefusedError('No credentials are stored on this device.');
    return this.login(credentials);
  }

  private answerInSession<T>(answer: Promise<T>): Promise<T> {
    const over = this.sessionOver.pipe(
      map((): never => {
        throw new SignInCancelledError('The user has signed out or signed in again.');
      }),
    );
    return answerOf(merge(from(answer), over));
  }

  private endSession(): void {
    this.renewal = undefined;
    this.sessionOver.next();
  }

  private move(event: SignInEvent): void {
    this.state = afterEvent(this.state, event);
  }
}
