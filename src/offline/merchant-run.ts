import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom, type Observable } from 'rxjs';
import { SecureStorageService } from '../core/secure-storage-service';
import { SecureKey } from '../core/storage-keys';
import { LocalDatabase } from './local-database';

/** Ends background work whose merchant is no longer signed in. Nobody has to be told. */
export class MerchantLeftError extends Error {
  override readonly name = 'MerchantLeftError';
}

/**
 * Background work for one sign-in. It writes to that merchant's database only, and ends when somebody
 * else signs in, also where nobody signed out before.
 */
export class MerchantRun {
  constructor(
    readonly database: LocalDatabase,
    private readonly token: string | null,
    private readonly currentToken: () => Promise<string | null>,
  ) {}

  async isOver(): Promise<boolean> {
    // The token changes first: between the two, requests would already be the next merchant's.
    const token = await this.currentToken();
    return token !== this.token || !this.database.isCurrent;
  }

  /** To be called before asking, wherever time has passed. */
  async goOn(): Promise<void> {
    if (await this.isOver()) throw new MerchantLeftError();
  }

  /** Asks the back end. An answer that was meant for somebody else, or comes too late, is dropped. */
  async ask<Answer>(answer: Observable<Answer>): Promise<Answer> {
    // The request takes the token first, this check right after it.
    const [value] = await Promise.all([firstValueFrom(answer), this.goOn()]);
    if (!this.database.isCurrent) throw new MerchantLeftError();
    return value;
  }
}

@Service()
export class MerchantRuns {
  private readonly secureStorage = inject(SecureStorageService);
  private readonly router = inject(Router);

  async begin(): Promise<MerchantRun> {
    // While somebody signs in, the token is already theirs and the database still the last merchant's.
    if (this.router.url.startsWith('/auth/')) throw new MerchantLeftError();
    const currentToken = () => this.secureStorage.getItem(SecureKey.idToken);
    const token = await currentToken();
    return new MerchantRun(await LocalDatabase.getDB(), token, currentToken);
  }
}

/** For syncs that nobody waits for: the next start tries again. */
export function reportSyncFailure(error: unknown): void {
  if (!(error instanceof MerchantLeftError))
    console.warn('An offline sync has stopped; the next one goes on.', error);
}
