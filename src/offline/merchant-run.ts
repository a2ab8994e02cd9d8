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
 * Thrown to end background work, such as a sync, when the merchant has signed out or the app is closed. Signing out and
 * closing the app aren't faults, so the user doesn't see an error message.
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
   * The time when the user's identity token was issued. If the response to the current sync contains no date, the next
   * sync loads all changes since this time. The token was issued before the current sync, so some changes may be loaded
   * twice, but none are missed.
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
   * Throws a `MerchantLeftError` if the user has signed out. Call this method after a long operation, because another
   * user may have signed in since it began.
   */
  async throwIfOver(): Promise<IdentityClaims> {
    const claims = await this.ownClaims();
    if (!claims) throw new MerchantLeftError();
    return claims;
  }

  /**
   * Waits until no other work with this name is running for this merchant, not even in another tab, and then runs
   * `work`.
   */
  runExclusively<T>(name: string, work: () => Promise<T>): Promise<T> {
    return navigator.locks.request(this.lockOf(name), async () => {
      await this.throwIfOver();
      return work();
    });
  }

  /**
   * Waits until all tabs have finished the work with this name for this merchant (see `runExclusively`). Returns
   * `false` if the work is still running after `limitMs` milliseconds.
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
   * Sends a request to the back end and returns the response. If the user signs out before the response arrives, throws
   * a `MerchantLeftError` instead.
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
    // Check that the stored token belongs to the user for whom the work was started. Do this while the request is being
    // sent, because the request uses this token. By the time the response arrives, another user may have signed in, and
    // the stored token would be theirs.
    const [value, { iat }] = await Promise.all([first, this.throwIfOver()]);
    if (!this.database.isCurrent) throw new MerchantLeftError();
    this.signedInAt = new Date(iat * 1000).toISOString();
    return value;
  }

  private lockOf(name: string): string {
    return `${this.database.name}/${name}`;
  }

  private async ownClaims(): Promise<IdentityClaims | null> {
    // Check both the token and the database, because they can belong to different merchants for a moment. During a
    // sign-in, the new user's token is stored before the new merchant's database is opened.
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
  /** Emits an error when the app is closed. This ends the requests that are still waiting for a response. */
  private readonly appClosed = new Subject<never>();

  constructor() {
    this.destroyRef.onDestroy(() => this.appClosed.error(new MerchantLeftError()));
  }

  /**
   * Returns a `MerchantRun`, which gives background work, such as a sync, access to the data of the signed-in user's
   * merchant. Call this when the work begins. If another user signs in, the `MerchantRun` stops the work. Throws a
   * `MerchantLeftError` while a user is signing in.
   */
  async begin(): Promise<MerchantRun> {
    // The URL begins with "/auth/" while a user is signing in. Don't start any work then, because the token may already
    // belong to the new user while the database still belongs to the previous merchant.
    if (this.router.url.startsWith('/auth/')) throw new MerchantLeftError();
    // Don't compare tokens to see whether the user has changed, because the same user gets a new token in each tab.
    // Compare the user ID in the token's claims instead.
    const currentClaims = async () => {
      const token = await this.secureStorage.getItem(SecureKey.idToken);
      if (this.destroyRef.destroyed) throw new MerchantLeftError();
      return identityClaims(token);
    };
    const user = (await currentClaims())?.sub;
    return new MerchantRun(await LocalDatabase.getDB(), user, currentClaims, this.connection, this.appClosed);
  }
}
