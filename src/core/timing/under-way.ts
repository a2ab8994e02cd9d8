import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, filter, firstValueFrom, map } from 'rxjs';

/**
 * Knows whether work of one kind is in progress, such as a payment, and lets other work wait for its end. Create an
 * instance in an injection context. If several services need the same instance, give it a service of its own that
 * extends this class.
 */
export class UnderWay {
  private readonly count$ = new BehaviorSubject(0);

  readonly isUnderWay = toSignal(this.count$.pipe(map((count) => count > 0)), { requireSync: true });

  /** Call this when the work begins, and call the returned function when it has ended. */
  begin(): () => void {
    let isOver = false;
    this.count$.next(this.count$.value + 1);
    return () => {
      if (!isOver) this.count$.next(this.count$.value - 1);
      isOver = true;
    };
  }

  /** Counts as under way until the work settles, even if it fails. */
  track<Result>(work: Promise<Result>): Promise<Result> {
    return work.finally(this.begin());
  }

  /** Resolves when no work of this kind is in progress, which may be at once. */
  async whenOver(): Promise<void> {
    await firstValueFrom(this.count$.pipe(filter((count) => count === 0)));
  }
}
