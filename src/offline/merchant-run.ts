import { DestroyRef, inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { filter, map, type Observable, race, Subject } from 'rxjs';
import { answerOf } from '../core/http/answer-of';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { SecureKey } from '../core/storage/storage-keys';
import { LocalDatabase } from './database/local-database';
import { type IdentityClaims, identityClaims } from './identity-claims';
import { OnlineOfflineService } from '../core/connection/online-offline-service';

/** Long enough for every customer of a big shop over a slow network. */
const SYNC_LIMIT_MS = 300_000;

/** Ends background work whose merchant is no longer signed in, or whose app is closed. Nobody has to be told. */
export class MerchantLeftError extends Error {
  override readonly name = 'MerchantLeftError';
}

/**
 * What background work for one user may touch: `database`, which stays that merchant's whoever signs in
 * later, and the back end through `ask`. A run itself changes nothing; it ends the work that uses it, with a
 * `MerchantLeftError`, when somebody else signs in, also where nobody signed out before.
 */
export class MerchantRun {
  /** The time of the sign-in that the last request was made with: always before that request. */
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

  /** To be called before asking, wherever time has passed. */
  async throwIfOver(): Promise<IdentityClaims> {
    const claims = await this.ownClaims();
    if (!claims) throw new MerchantLeftError();
    return claims;
  }

  /** Does what a merchant's syncs may only do one at a time, also with the till open in several tabs. */
  alone<T>(name: string, work: () => Promise<T>): Promise<T> {
    return navigator.locks.request(this.lockOf(name), async () => {
      await this.throwIfOver();
      return work();
    });
  }

  /** Waits until nobody does that work any more, in any tab, but not for ever. False when it still goes on. */
  whenEnded(name: string, limitMs: number): Promise<boolean> {
    const signal = AbortSignal.timeout(limitMs);
    return navigator.locks
      .request(this.lockOf(name), { signal }, () => true)
      .catch((error: unknown) => {
        if (!signal.aborted) throw error;
        return false;
      });
  }

  /** Asks the back end. An answer that was meant for somebody else, or comes too late, is dropped. */
  async ask<Answer>(answer: Observable<Answer>): Promise<Answer> {
    // A request may outlive its network by minutes, and nothing new begins while it is waited for.
    const lost = this.connection.connectionChanged.pipe(
      filter((isOnline) => !isOnline),
      map((): never => {
        throw new Error('The network is gone.');
      }),
    );
    const first = answerOf(race(answer, lost, this.appClosed), SYNC_LIMIT_MS);
    // The request takes the token first, this check right after it.
    const [value, { iat }] = await Promise.all([first, this.throwIfOver()]);
    if (!this.database.isCurrent) throw new MerchantLeftError();
    this.signedInAt = new Date(iat * 1000).toISOString();
    return value;
  }

  private lockOf(name: string): string {
    return `${this.database.name}/${name}`;
  }

  private async ownClaims(): Promise<IdentityClaims | null> {
    // The token changes first: between the two, requests would already be the next merchant's.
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

  /** A run for whoever is signed in now. */
  async begin(): Promise<MerchantRun> {
    // While somebody signs in, the token is already theirs and the database still the last merchant's.
    if (this.router.url.startsWith('/auth/')) throw new MerchantLeftError();
    // The same user gets another token with every sign-in, also by opening the till in another tab.
    const currentClaims = async () => {
      const token = await this.secureStorage.getItem(SecureKey.idToken);
      if (this.destroyRef.destroyed) throw new MerchantLeftError();
      return identityClaims(token);
    };
    const user = (await currentClaims())?.sub;
    return new MerchantRun(await LocalDatabase.getDB(), user, currentClaims, this.connection, this.appClosed);
  }
}
