import { inject, Service } from '@angular/core';
import {
  catchError,
  EMPTY,
  filter,
  isEmpty,
  merge,
  type Observable,
  shareReplay,
  switchMap,
  take,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { OnlineOfflineService } from '../online-offline-service';

/** After this long without an answer the device is asked too. */
const PATIENCE_MS = 2_000;

/** Asks for goods in both places that may know them. */
@Service()
export class LookUpService {
  private readonly wentOffline = inject(OnlineOfflineService).connectionChanged.pipe(
    filter((isOnline) => !isOnline),
  );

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
      // Whether it answers at all tells the till if it is offline, also when nobody listens any more.
      tap(() => served.subscribe()),
      switchMap(device),
      filter((answer) => answer !== undefined),
      endOnError(),
      takeUntil(served),
    );
    return merge(stored, served);
  }
}

/** The other place may still answer. */
function endOnError<Answer>() {
  return catchError<Answer, Observable<never>>((error: unknown) => {
    console.warn('A look-up got no answer.', error);
    return EMPTY;
  });
}
