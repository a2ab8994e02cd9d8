import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { DestroyRef, inject, Service } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, firstValueFrom, fromEvent, merge, Subject } from 'rxjs';
import { answerOf } from '../http/answer-of';
import { inBackground, IS_PROBE } from '../http/back-end-request';
import { RetryDelay } from '../timing/retry-delay';

const PROBE_LIMIT_MS = 5_000;
const FIRST_PAUSE_MS = 1_000;
const MAX_PAUSE_MS = 30_000;

/**
 * Knows whether the back end can be reached. The browser counts a device as online even if its Wi-Fi network has no
 * internet connection. So if a request gets no response, this service sends a small test request to find out whether
 * the back end can be reached.
 */
@Service()
export class BackEndReach {
  private readonly http = inject(HttpClient);
  private readonly destroyRef = inject(DestroyRef);
  private readonly reachable = new BehaviorSubject(true);
  private readonly answered = new Subject<void>();
  private isProbing = false;

  readonly isReachable$ = this.reachable.pipe(distinctUntilChanged());

  /**
   * Whether the device has a network and the back end can be reached. `reachable` alone isn't enough, because it can
   * still be `true` after the device has lost its network.
   */
  get isOnline(): boolean {
    return navigator.onLine && this.reachable.value;
  }

  /** Records that the back end can be reached. Call this after every response, even an error response. */
  reportAnswer(): void {
    this.answered.next();
  }

  /**
   * Sends a small test request to find out whether the back end can be reached. Does nothing if the device has no
   * network. Call this when another request got no response.
   */
  reportNoAnswer(): void {
    if (!this.isProbing && navigator.onLine) void this.probe();
  }

  private async probe(): Promise<void> {
    this.isProbing = true;
    const answered = firstValueFrom(this.answered).then(() => true);
    const isAnsweredDuring = (work: Promise<unknown>) => Promise.race([answered, work.then(() => false)]);
    const pause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);
    while (!this.destroyRef.destroyed) {
      if (await isAnsweredDuring(this.sendProbe())) break;
      this.reachable.next(false);
      const nextTry = firstValueFrom(merge(pause.wait(), fromEvent(window, 'online')));
      if (await isAnsweredDuring(nextTry)) break;
    }
    this.isProbing = false;
    this.reachable.next(true);
  }

  /**
   * Sends a small request to test whether the back end can be reached. The response isn't needed here, because
   * `ReachInterceptor` sees it and calls `reportAnswer`, which records that the back end can be reached.
   */
  private async sendProbe(): Promise<void> {
    const answer = this.http.get('/api/settings/overview', { context: inBackground().set(IS_PROBE, true) });
    await answerOf(answer, PROBE_LIMIT_MS).catch(() => undefined);
  }
}

/**
 * Whether a failed request still got a response from the back end. An error from a gateway that can't reach the back
 * end doesn't count. Neither does an unreadable response with status 200, which may be the sign-in page of a Wi-Fi
 * hotspot.
 */
export function isAnswer(error: unknown): boolean {
  return error instanceof HttpErrorResponse && ![0, 200, 502, 503, 504].includes(error.status);
}
