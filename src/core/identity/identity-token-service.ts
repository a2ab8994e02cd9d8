import { inject, Service } from '@angular/core';
import { from, map, merge, Subject } from 'rxjs';
import { SignInRefusedError, UserPool } from '../../platform/clouds/user-pool';
import { parseJson } from '../storage/parse-json';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';
import { answerOf } from '../http/answer-of';
import { poolSettings } from './pool-settings';
import { afterEvent, type Remedy, remedyFor, type Sent, signedOut, type SignInEvent } from './token-renewal';

/** The sign-in form as typed. Kept encrypted, for the sign-ins that the app does by itself. */
export interface LoginCredentials {
  readonly email: string;
  readonly password: string;
}

/** The sign-in that somebody waited for ended before the user pool had answered. */
export class SignInOverError extends Error {
  override readonly name = 'SignInOverError';
}

/** The identity token that requests carry. One sign-in with the stored credentials renews it for all who wait. */
@Service()
export class IdentityTokenService {
  private readonly userPool = inject(UserPool);
  private readonly secureStorage = inject(SecureStorageService);

  private state = signedOut;
  private readonly sessionOver = new Subject<void>();
  private renewal: Promise<void> | undefined;
  private poolKnown: Promise<unknown> = Promise.resolve();
  /** The token that the last run of the app has left. */
  private readonly found = this.secureStorage.getItem(SecureKey.idToken).then((token) => {
    if (token !== null && this.state === signedOut) this.move({ name: 'signed in', token });
  });

  /** What a request that goes out now is sent with. */
  get current(): Sent {
    return this.state;
  }

  /** The same, once the device has told who was signed in last. */
  async whenFound(): Promise<Sent> {
    await this.found;
    return this.state;
  }

  /** No sign-in goes to a pool before this settles: remote configuration may name another one. */
  holdUntil(poolKnown: Promise<unknown>): void {
    this.poolKnown = poolKnown;
  }

  /** Gives a new token. Keeps nothing. */
  async login({ email, password }: LoginCredentials): Promise<string> {
    await this.poolKnown;
    return this.userPool.signIn(poolSettings(), email.toLowerCase(), password);
  }

  /** The user has signed in. Whatever was under way for the sign-in before is dropped. */
  signedIn(token: string): void {
    this.move({ name: 'signed in', token });
    this.endSession();
  }

  signedOut(): void {
    this.move({ name: 'signed out' });
    this.endSession();
  }

  /** Signs in with the stored credentials, or joins who does. Fails with the pool's error. */
  renew(): Promise<void> {
    if (this.renewal) return this.renewal;
    const renewal = this.found
      .then(() => this.askPool())
      .finally(() => {
        if (this.renewal === renewal) this.renewal = undefined;
      });
    return (this.renewal = renewal);
  }

  /** After a 401: what is left to do once a sign-in that could help has been tried. */
  async remedyFor(sent: Sent): Promise<Remedy> {
    const remedy = remedyFor(this.state, sent, Date.now());
    if (remedy !== 'renew') return remedy;
    // Whether it helped shows in the state.
    await this.renew().catch((error: unknown) => console.warn('The sign-in was not renewed.', error));
    const next = remedyFor(this.state, sent, Date.now());
    return next === 'renew' ? 'none' : next;
  }

  /** The back end refused a token that the pool has only just given. */
  refuse({ session, token }: Sent): void {
    this.move({ name: 'token refused', session, token });
  }

  private async askPool(): Promise<void> {
    const { session, pool } = this.state;
    if (pool.name === 'refused') throw new SignInRefusedError('The pool has refused the stored credentials.');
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
    if (!credentials) throw new SignInRefusedError('The device knows no credentials.');
    return this.login(credentials);
  }

  private answerInSession<T>(answer: Promise<T>): Promise<T> {
    const over = this.sessionOver.pipe(
      map((): never => {
        throw new SignInOverError('The sign-in is over.');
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
