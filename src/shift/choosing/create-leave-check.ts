import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SessionEvents } from '../../core/session/session-events';

/**
 * Lets a page that chooses a register ignore answers that arrive too late. Call the returned function when a request
 * starts. The function that this gives returns `true` once the page has been closed or the user has signed out.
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
