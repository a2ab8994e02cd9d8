import { inject, Service } from '@angular/core';
import { distinctUntilChanged, Observable, ReplaySubject, switchMap } from 'rxjs';
import { environment } from '../../environments/environment';
import { FlagClient, type FlagUser } from '../../platform/clouds/flag-client';
import { answerOf } from '../http/answer-of';
import type { MerchantRecord } from '../session/merchant-record';
import { parseJson } from '../storage/parse-json';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';

/** A sign-in doesn't wait longer for the service; what it answers later still counts. */
const SIGN_IN_LIMIT_MS = 5_000;

/** Behaviour that is switched per user, also while the app runs. One client serves the whole app. */
@Service()
export class FeatureFlagService {
  private readonly client = inject(FlagClient);
  private readonly secureStorage = inject(SecureStorageService);
  /** Gives a value once the client can answer, and again for every other user. */
  private readonly userChanged = new ReplaySubject<void>(1);
  private readonly started = this.start();

  /**
   * The flag's values for the signed-in user. Nothing comes before the client exists, so callers
   * keep a first value of their own and never wait for this one.
   */
  isEnabled(flagKey: string, defaultValue = false): Observable<boolean> {
    return this.userChanged.pipe(
      switchMap(
        () =>
          new Observable<boolean>((subscriber) => {
            subscriber.next(this.client.value(flagKey, defaultValue));
            return this.client.onChange(flagKey, (value) => subscriber.next(value));
          }),
      ),
      distinctUntilChanged(),
    );
  }

  variation(flagKey: string, defaultValue = false): Observable<boolean> {
    return this.isEnabled(flagKey, defaultValue);
  }

  /** After a sign-in or a sign-out: from now on flags are those of whoever is signed in. */
  async identifyUser(): Promise<void> {
    await this.started;
    this.client.setStreaming(false);
    try {
      await answerOf(this.client.identify(await this.currentUser()), SIGN_IN_LIMIT_MS);
      this.client.setStreaming(true);
    } catch (error) {
      console.warn('Feature flags of this user can’t be fetched; the last known ones hold.', error);
    }
    this.userChanged.next();
  }

  private async start(): Promise<void> {
    this.client.start(environment.launchDarklyClientSideId, await this.currentUser());
    this.userChanged.next();
    void this.client.whenReady().then(
      () => {
        this.client.setStreaming(true);
        this.userChanged.next();
      },
      (error: unknown) => console.warn('Feature flags can’t be fetched; the last known ones hold.', error),
    );
  }

  private async currentUser(): Promise<FlagUser> {
    const record = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
    if (!record) return { key: 'anon-user-key', anonymous: true };
    return {
      key: record.email,
      email: record.email,
      custom: { clientSchemaName: record.schemaName },
      anonymous: false,
    };
  }
}
