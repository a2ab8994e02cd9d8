import { DestroyRef, inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { filter, map, type Observable, race, Subject } from 'rxjs';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { answerOf } from '../core/http/answer-of';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SecureKey } from '../core/storage/storage-keys';
import { LocalDatabase } from './database/local-database';
import { type IdentityClaims, identityClaims } from './identity-claims';

/** Long enough to load all customers of a large shop over a slow network. */
const SYNC_LIMIT_MS = 300_000;

/**
 * Stops background work whose merchant has signed out, or whose app was closed. The user needs no message about this.
 */
export class MerchantLeftError extends Error {
  override readonly name = 'MerchantLeftError';
}

/**
 * Gives background work, such as a sync, access to one merchant's data: to the device through `database`, and to the
 * back end through `request`. When another user signs in, the work stops with a `MerchantLeftError`, so that it never
 * mixes the data of two merchants.
 */
export class MerchantRun {
  /** When the token of the last request was issued. This time is always before the request itself. */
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

  /** Call this before a request if the user may have changed since the last check. */
  async throwIfOver(): Promise<IdentityClaims> {
    const claims = await this.ownClaims();
    if (!claims) throw new MerchantLeftError();
    return claims;
  }

  /** Runs work that must not run twice at the same time for one merchant, not even in two tabs. */
  runExclusively<T>(name: string, work: () => Promise<T>): Promise<T> {
    return navigator.locks.request(this.lockOf(name), async () => {
      await this.throwIfOver();
      return work();
    });
  }

  /**
   * Waits until work started with `runExclusively` has ended in every tab. Gives false if it still runs after the time
   * limit.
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

  /** Sends a request to the back end. Drops the answer if the user has changed in the meantime. */
  async request<Answer>(answer: Observable<Answer>): Promise<Answer> {
    // Without a network a request can take minutes to fail, and no other sync starts until then. So end the wait at
    // once.
    const lost = this.connection.connectionChanged.pipe(
      filter((isOnline) => !isOnline),
      map((): never => {
        throw new Error('The network is gone.');
      }),
    );
    const first = answerOf(race(answer, lost, this.appClosed), SYNC_LIMIT_MS);
    // The request reads its token just before this check does, so both see the same user.
    const [value, { iat }] = await Promise.all([first, this.throwIfOver()]);
    if (!this.database.isCurrent) throw new MerchantLeftError();
    this.signedInAt = new Date(iat * 1000).toISOString();
    return value;
  }

  private lockOf(name: string): string {
    return `${this.database.name}/${name}`;
  }

  private async ownClaims(): Promise<IdentityClaims | null> {
    // At a sign-in the token changes before the database does. In between, requests would already use the new token.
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
  /** Fails when the app is closed: a request that is under way then never ends by itself. */
  private readonly appClosed = new Subject<never>();

  constructor() {
    this.destroyRef.onDestroy(() => this.appClosed.error(new MerchantLeftError()));
  }

  /** Starts a run for the signed-in user. */
  async begin(): Promise<MerchantRun> {
    // During a sign-in the token already belongs to the new user, but the database still to the last merchant.
    if (this.router.url.startsWith('/auth/')) throw new MerchantLeftError();
    // Compare users, not tokens: the same user gets a new token when the till is opened in another tab.
    const currentClaims = async () => {
      const token = await this.secureStorage.getItem(SecureKey.idToken);
      if (this.destroyRef.destroyed) throw new MerchantLeftError();
      return identityClaims(token);
    };
    const user = (await currentClaims())?.sub;
    return new MerchantRun(await LocalDatabase.getDB(), user, currentClaims, this.connection, this.appClosed);
  }
}
