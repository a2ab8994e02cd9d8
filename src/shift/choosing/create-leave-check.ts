import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SessionEvents } from '../../core/session/session-events';

/**
 * Lets a page ignore responses that arrive after the user has left the page or signed out:
 *
 *     const watchLeaving = createLeaveCheck();
 *     const isLeft = watchLeaving(); // when a request starts
 *     if (isLeft()) return; // when its response arrives
 */
export function createLeaveCheck(): () => () => boolean {
  let departures = 0;
  const count = () => departures++;
  inject(SessionEvents).signedOut.pipe(takeUntilDestroyed()).subscribe({ next: count, complete: count });
  return () => {
    const before = departures;
    return () => departures !== before;
  };
}
