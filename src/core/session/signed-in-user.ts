import { inject, Service, signal } from '@angular/core';
import { parseJson } from '../storage/parse-json';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';
import type { MerchantRecord } from './merchant-record';
import { SessionEvents } from './session-events';

/**
 * Reads and stores the data of the signed-in user. Use this service instead of reading the device's storage directly.
 */
@Service()
export class SignedInUser {
  private readonly secureStorage = inject(SecureStorageService);
  private readonly lastRead = signal<MerchantRecord | null>(null);
  private signOuts = 0;

  /**
   * The signed-in user's data, for code that can't wait for an asynchronous read from the device's storage. The value
   * is `null` if no user is signed in, and also briefly while the app starts.
   */
  readonly current = this.lastRead.asReadonly();

  constructor() {
    inject(SessionEvents).signedOut.subscribe(() => {
      this.signOuts += 1;
      this.lastRead.set(null);
    });
    void this.load();
  }

  /** Reads the signed-in user's data from the device's storage. Rejects if no user is signed in. */
  async get(): Promise<MerchantRecord> {
    const user = await this.load();
    if (!user) throw new Error('No user is signed in.');
    return user;
  }

  async load(): Promise<MerchantRecord | null> {
    const { signOuts } = this;
    const user = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
    if (signOuts === this.signOuts) this.lastRead.set(user);
    return user;
  }

  async store(user: MerchantRecord): Promise<void> {
    await this.secureStorage.setItem(SecureKey.user, JSON.stringify(user));
    await this.load();
  }
}
