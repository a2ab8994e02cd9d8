import { inject, Service } from '@angular/core';
import {
  catchError,
  EMPTY,
  filter,
  isEmpty,
  merge,
  type Observable,
  shareReplay,
  Subscription,
  switchMap,
  take,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';

/**
 * How long the till waits for the back end before it also searches the device. A caller whose last look-up got no
 * answer passes a shorter time.
 */
const PATIENCE_MS = 2_000;

/** Looks products up in the back end, and on the device when the back end is slow or out of reach. */
@Service()
export class LookUpService {
  private readonly wentOffline = inject(OnlineOfflineService).connectionChanged.pipe(
    filter((isOnline) => !isOnline),
  );
  private watched = Subscription.EMPTY;

  /**
   * Emits the back end's answer. If that answer is late, the device's answer comes first; if the request fails or the
   * network is gone, the device's answer comes instead. Completes without a value when neither of them has an answer.
   */
  ask<Answer>(
    backEnd: Observable<Answer>,
    device: () => Promise<Answer | undefined>,
    patienceMs = PATIENCE_MS,
  ): Observable<Answer> {
    const served = backEnd.pipe(
      timeout(ANSWER_LIMIT_MS),
      takeUntil(this.wentOffline),
      endOnError(),
      shareReplay({ bufferSize: 1, refCount: true }),
    );
    const isOver = served.pipe(isEmpty(), filter(Boolean));
    const stored = merge(timer(patienceMs), isOver).pipe(
      take(1),
      tap(() => this.watch(served)),
      switchMap(device),
      filter((answer) => answer !== undefined),
      endOnError(),
      takeUntil(served),
    );
    return merge(stored, served);
  }

  /**
   * Keeps one late request open although its caller no longer needs the answer: whether an answer arrives tells the
   * till if the back end can be reached.
   */
  private watch(late: Observable<unknown>): void {
    if (this.watched.closed) this.watched = late.subscribe();
  }
}

/** Completes instead of failing, since the other source may still have the answer. */
function endOnError<Answer>() {
  return catchError<Answer, Observable<never>>((error: unknown) => {
    console.warn('A look-up got no answer.', error);
    return EMPTY;
  });
}
