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
 * How long a look-up waits for the back end before it also searches the data on the device. A caller that already knows
 * that the back end is slow can pass a shorter time to `ask`.
 */
const PATIENCE_MS = 2_000;

/**
 * Looks up data, such as products, in the back end. If the back end is slow or can't be reached, also looks in the data
 * that is stored on the device.
 */
@Service()
export class LookUpService {
  private readonly wentOffline = inject(OnlineOfflineService).connectionChanged.pipe(
    filter((isOnline) => !isOnline),
  );
  private watched = Subscription.EMPTY;

  /**
   * Emits the back end's answer. If the back end takes longer than `patienceMs`, first emits the answer from the data
   * on the device, and then the back end's answer when it arrives. If the request fails or the network is lost, emits
   * only the answer from the device. Completes without a value if there is no answer at all.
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
   * Keeps a slow request running even if the caller stops waiting for the answer. The result of the request tells the
   * app whether the back end can be reached. One request at a time is enough to find this out.
   */
  private watch(late: Observable<unknown>): void {
    if (this.watched.closed) this.watched = late.subscribe();
  }
}

/**
 * If the observable fails, completes it without a value instead of passing on the error. A look-up asks both the back
 * end and the device. If one of the two fails, the other may still have an answer.
 */
function endOnError<Answer>() {
  return catchError<Answer, Observable<never>>((error: unknown) => {
    console.warn('A look-up failed in the back end or on the device.', error);
    return EMPTY;
  });
}
