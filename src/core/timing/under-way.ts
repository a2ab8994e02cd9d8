import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, firstValueFrom, map } from 'rxjs';

/**
 * Keeps track of one kind of work, such as payments. Other code can check whether a payment is in progress, or wait
 * until all payments have ended. To share one instance between services, inject a subclass that is marked with
 * `@Service()`.
 */
export class UnderWay {
  private readonly count$ = new BehaviorSubject(0);

  readonly isUnderWay = toSignal(this.count$.pipe(map((count) => count > 0)), { requireSync: true });

  /** Counts a piece of work as running until the returned function is called. */
  begin(): () => void {
    let isOver = false;
    this.count$.next(this.count$.value + 1);
    return () => {
      if (!isOver) this.count$.next(this.count$.value - 1);
      isOver = true;
    };
  }

  /** Counts the work as in progress until the promise resolves or rejects. */
  track<Result>(work: Promise<Result>): Promise<Result> {
    return work.finally(this.begin());
  }

  /** Resolves as soon as all the work that this object keeps track of has ended, for example all payments. */
  async whenOver(): Promise<void> {
    await firstValueFrom(this.count$.pipe(filter((count) => count === 0)));
  }
}
