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
 * How long a look-up waits for the back end before it also asks the device. If a caller knows that the back end is
 * slow, it passes a shorter time.
 */
const PATIENCE_MS = 2_000;

/** Looks up data in the back end. Also looks it up on the device if the back end is slow or can't be reached. */
@Service()
export class LookUpService {
  private readonly wentOffline = inject(OnlineOfflineService).connectionChanged.pipe(
    filter((isOnline) => !isOnline),
  );
  private watched = Subscription.EMPTY;

  /**
   * Emits the answer of the back end. If this answer is late, the answer of the device comes first. If the request
   * fails or the network is lost, only the answer of the device comes. Completes without a value if neither of them has
   * an answer.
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
   * Keeps one slow request running, even if its caller doesn't need the answer any more. This request shows whether the
   * back end can be reached.
   */
  private watch(late: Observable<unknown>): void {
    if (this.watched.closed) this.watched = late.subscribe();
  }
}

/** Completes instead of failing, because the other source may still have an answer. */
function endOnError<Answer>() {
  return catchError<Answer, Observable<never>>((error: unknown) => {
    console.warn('A look-up failed in the back end or on the device.', error);
    return EMPTY;
  });
}
