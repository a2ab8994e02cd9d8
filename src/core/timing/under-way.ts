import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, firstValueFrom, map } from 'rxjs';

/** Knows whether one kind of work is in progress, such as a payment. Other code can wait until it has ended. */
export class UnderWay {
  private readonly count$ = new BehaviorSubject(0);

  readonly isUnderWay = toSignal(this.count$.pipe(map((count) => count > 0)), { requireSync: true });

  /** Call this when the work begins. Call the returned function when the work has ended. */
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

  /** Resolves as soon as no work of this kind is in progress. */
  async whenOver(): Promise<void> {
    await firstValueFrom(this.count$.pipe(filter((count) => count === 0)));
  }
}
