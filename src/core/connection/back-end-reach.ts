import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { DestroyRef, inject, Service } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, firstValueFrom, fromEvent, merge, Subject } from 'rxjs';
import { answerOf } from '../http/answer-of';
import { inBackground } from '../http/back-end-request';
import { GrowingPause } from '../timing/growing-pause';

const PROBE_LIMIT_MS = 5_000;
const FIRST_PAUSE_MS = 1_000;
const LONGEST_PAUSE_MS = 30_000;

/**
 * Whether the back end can be reached. A device may have its Wi-Fi and no internet behind it, which only shows
 * in requests without an answer. One of them proves nothing: a small request of our own decides.
 */
@Service()
export class BackEndReach {
  private readonly http = inject(HttpClient);
  private readonly destroyRef = inject(DestroyRef);
  private readonly reachable = new BehaviorSubject(true);
  private readonly answered = new Subject<void>();
  private isProbing = false;

  readonly isReachable$ = this.reachable.pipe(distinctUntilChanged());

  /** The device has a network, and the back end is behind it. */
  get isOnline(): boolean {
    return navigator.onLine && this.reachable.value;
  }

  /** A request has been answered, whatever the answer. */
  confirm(): void {
    this.answered.next();
  }

  /** A request got no answer. Without a network that is no wonder. */
  doubt(): void {
    if (!this.isProbing && navigator.onLine) void this.probe();
  }

  private async probe(): Promise<void> {
    this.isProbing = true;
    const answered = firstValueFrom(this.answered).then(() => true);
    const isAnsweredDuring = (work: Promise<unknown>) => Promise.race([answered, work.then(() => false)]);
    const pause = new GrowingPause(FIRST_PAUSE_MS, LONGEST_PAUSE_MS);
    while (!this.destroyRef.destroyed) {
      if (await isAnsweredDuring(this.sendProbe())) break;
      this.reachable.next(false);
      const nextTry = firstValueFrom(merge(pause.over(), fromEvent(window, 'online')));
      if (await isAnsweredDuring(nextTry)) break;
    }
    this.isProbing = false;
    this.reachable.next(true);
  }

  /** Its answer arrives like that of any other request. */
  private async sendProbe(): Promise<void> {
    const answer = this.http.get('/api/settings/overview', { context: inBackground() });
    await answerOf(answer, PROBE_LIMIT_MS).catch(() => undefined);
  }
}

/** Neither is a gateway that finds no back end behind it, nor a success that can't be read: a hotspot's own page. */
export function isAnswer(error: unknown): boolean {
  return error instanceof HttpErrorResponse && ![0, 200, 502, 503, 504].includes(error.status);
}
