import { inject, Service } from '@angular/core';
import { distinctUntilChanged, Observable, ReplaySubject, switchMap } from 'rxjs';
import { environment } from '../../environments/environment';
import { FlagClient, type FlagUser } from '../../platform/clouds/flag-client';
import { answerOf } from '../http/answer-of';
import { SignedInUser } from '../session/signed-in-user';
import { RetryDelay } from '../timing/retry-delay';

const [FIRST_PAUSE_MS, MAX_PAUSE_MS] = [2_000, 5 * 60_000];

/** Reads feature flags. They switch behaviour on or off for individual users, even while the app is running. */
@Service()
export class FeatureFlagService {
  private readonly client = inject(FlagClient);
  private readonly user = inject(SignedInUser);
  /**
   * Emits whenever the flags may have new values: after the app has loaded them, and after another user has signed in.
   */
  private readonly userChanged = new ReplaySubject<void>(1);
  private readonly pause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);
  private readonly started = this.start();

  /**
   * Emits the flag's value for the signed-in user, and emits again whenever the value changes. If the flag has no
   * value, emits `defaultValue`. The first value can take a moment, so show the page without waiting for it.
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

  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  variation(flagKey: string, defaultValue = false): Observable<boolean> {
    return this.isEnabled(flagKey, defaultValue);
  }

  /**
   * Call this after a sign-in or a sign-out to load the flags of the current user. Until the flag service answers, the
   * last known flags apply.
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
      console.warn('The feature flags could not be loaded. The app uses the last known ones.', error);
      this.pause.schedule(() => void this.identifyUser());
    }
    this.client.setStreaming(true);
  }

  private async currentUser(): Promise<FlagUser> {
    const record = await this.user.load();
    if (!record) return { key: 'anon-user-key', anonymous: true };
    return {
      key: record.email,
      email: record.email,
      custom: { clientSchemaName: record.schemaName },
      anonymous: false,
    };
  }
}
