import { DestroyRef, inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { filter, map, type Observable, race, Subject } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SecureKey } from '../core/storage/storage-keys';
import { LocalDatabase } from './database/local-database';
import { type IdentityClaims, identityClaims } from './identity-claims';

/**
 * The longest time that one request of a sync may take. This is enough to load all customers of a large shop over a
 * slow network.
 */
const SYNC_LIMIT_MS = 300_000;

/**
 * This error ends background work when its merchant has signed out or the app is closed. The user doesn't have to see a
 * message about it.
 */
export class MerchantLeftError extends Error {
  override readonly name = 'MerchantLeftError';
}

/**
 * Gives background work, such as a sync, access to the data of one merchant: on the device through `database`, and in
 * the back end through `request`. When another user signs in, the work stops with a `MerchantLeftError`, so that it
 * never mixes the data of two merchants.
 */
export class MerchantRun {
  /**
   * When the token of the last request was issued. This is always before the request itself, so a sync can use this
   * time if it doesn't know when the request was sent.
   */
  signedInAt = new Date(0).toISOString();

  constructor(
    readonly database: LocalDatabase,
    private readonly user: string | undefined,
    private readonly currentClaims: () => Promise<IdentityClaims | null>,
    private readonly connection: OnlineOfflineService,
    private readonly appClosed: Observable<never>,
  ) {}

  async isOver(): Promise<boolean> {
    return !(await this.ownClaims());
  }

  /**
   * Throws a `MerchantLeftError` if the user has signed out. Call this before a request if the user may have changed
   * since the last check.
   */
  async throwIfOver(): Promise<IdentityClaims> {
    const claims = await this.ownClaims();
    if (!claims) throw new MerchantLeftError();
    return claims;
  }

  /** Runs `work` while no other work with the same name is running for this merchant, not even in another tab. */
  runExclusively<T>(name: string, work: () => Promise<T>): Promise<T> {
    return navigator.locks.request(this.lockOf(name), async () => {
      await this.throwIfOver();
      return work();
    });
  }

  /**
   * Waits until the work with this name has ended in every tab. The work was started with `runExclusively`. Returns
   * `false` if it is still running after the time limit.
   */
  whenEnded(name: string, limitMs: number): Promise<boolean> {
    const signal = AbortSignal.timeout(limitMs);
    return navigator.locks
      .request(this.lockOf(name), { signal }, () => true)
      .catch((error: unknown) => {
        if (!signal.aborted) throw error;
        return false;
      });
  }

  /**
   * Sends a request to the back end and returns the answer. If the user has changed in the meantime, throws a
   * `MerchantLeftError` instead.
   */
  async request<Answer>(answer: Observable<Answer>): Promise<Answer> {
    // When the network is lost, end the request at once. Otherwise, the request could take minutes to fail, and no
    // other sync could start until then.
    const lost = this.connection.connectionChanged.pipe(
      filter((isOnline) => !isOnline),
      map((): never => {
        throw new Error('The network was lost during the request.');
      }),
    );
    const first = answerOf(race(answer, lost, this.appClosed), SYNC_LIMIT_MS);
    // The request reads its token just before this check reads it, so both see the same user.
    const [value, { iat }] = await Promise.all([first, this.throwIfOver()]);
    if (!this.database.isCurrent) throw new MerchantLeftError();
    this.signedInAt = new Date(iat * 1000).toISOString();
    return value;
  }

  private lockOf(name: string): string {
    return `${this.database.name}/${name}`;
  }

  private async ownClaims(): Promise<IdentityClaims | null> {
    // During a sign-in, the token changes before the database does. Check both, because requests in between would
    // already use the token of the new user.
    const claims = await this.currentClaims();
    return claims?.sub === this.user && this.database.isCurrent ? claims : null;
  }
}

@Service()
export class MerchantRuns {
  private readonly secureStorage = inject(SecureStorageService);
  private readonly router = inject(Router);
  private readonly connection = inject(OnlineOfflineService);
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Emits an error when the app is closed. This ends requests that are still running, which would otherwise never end.
   */
  private readonly appClosed = new Subject<never>();

  constructor() {
    this.destroyRef.onDestroy(() => this.appClosed.error(new MerchantLeftError()));
  }

  /** Returns a `MerchantRun` for the signed-in user. */
  async begin(): Promise<MerchantRun> {
    // During a sign-in, the token already belongs to the new user, but the database still belongs to the previous
    // merchant.
    if (this.router.url.startsWith('/auth/')) throw new MerchantLeftError();
    // Compare the users and not their tokens, because the same user gets a new token when the app is opened in another
    // tab.
    const currentClaims = async () => {
      const token = await this.secureStorage.getItem(SecureKey.idToken);
      if (this.destroyRef.destroyed) throw new MerchantLeftError();
      return identityClaims(token);
    };
    const user = (await currentClaims())?.sub;
    return new MerchantRun(await LocalDatabase.getDB(), user, currentClaims, this.connection, this.appClosed);
  }
}
