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
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';

/** After this long without an answer the device is asked too; whoever has just waited in vain asks it sooner. */
const PATIENCE_MS = 2_000;

/** Asks for goods in both places that may know them. */
@Service()
export class LookUpService {
  private readonly wentOffline = inject(OnlineOfflineService).connectionChanged.pipe(
    filter((isOnline) => !isOnline),
  );
  private watched = Subscription.EMPTY;

  /**
   * The back end's answer. Where that is late, fails or can't come for want of a network, the device's is there
   * before it, unless that is undefined. Ends without any when nobody has one.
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

  /** Whether a late request is answered at all tells the till if it is offline, so one of them is never given up. */
  private watch(late: Observable<unknown>): void {
    if (this.watched.closed) this.watched = late.subscribe();
  }
}

/** The other place may still answer. */
function endOnError<Answer>() {
  return catchError<Answer, Observable<never>>((error: unknown) => {
    console.warn('A look-up got no answer.', error);
    return EMPTY;
  });
}
