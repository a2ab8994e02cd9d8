import { inject, Service } from '@angular/core';
import { distinctUntilChanged, Observable, ReplaySubject, switchMap } from 'rxjs';
import { environment } from '../../environments/environment';
import { FlagClient, type FlagUser } from '../../platform/clouds/flag-client';
import { answerOf } from '../http/answer-of';
import { SignedInUser } from '../session/signed-in-user';
import { GrowingPause } from '../timing/growing-pause';

const [FIRST_PAUSE_MS, LONGEST_PAUSE_MS] = [2_000, 5 * 60_000];

/** Behaviour that is switched per user, also while the app runs. One client serves the whole app. */
@Service()
export class FeatureFlagService {
  private readonly client = inject(FlagClient);
  private readonly user = inject(SignedInUser);
  /** Gives a value once the client can answer, and again for every other user. */
  private readonly userChanged = new ReplaySubject<void>(1);
  private readonly pause = new GrowingPause(FIRST_PAUSE_MS, LONGEST_PAUSE_MS);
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

  /**
   * After a sign-in or a sign-out: from now on flags are those of whoever is signed in. Nobody waits for the service:
   * until it answers, the last known ones hold.
   */
  async identifyUser(): Promise<void> {
    await this.started;
    const user = await this.currentUser();
    this.pause.cancel();
    this.client.setStreaming(false);
    void this.follow(this.client.identify(user));
  }

  private async start(): Promise<void> {
    this.client.start(environment.launchDarklyClientSideId, await this.currentUser());
    void this.follow(this.client.whenReady());
  }

  private async follow(answer: Promise<void>): Promise<void> {
    this.userChanged.next();
    try {
      await answerOf(answer);
      this.userChanged.next();
    } catch (error) {
      console.warn('Feature flags can’t be fetched now; the last known ones hold.', error);
      this.pause.before(() => void this.identifyUser());
    }
    this.client.setStreaming(true);
  }

  private async currentUser(): Promise<FlagUser> {
    const record = await this.user.find();
    if (!record) return { key: 'anon-user-key', anonymous: true };
    return {
      key: record.email,
      email: record.email,
      custom: { clientSchemaName: record.schemaName },
      anonymous: false,
    };
  }
}
