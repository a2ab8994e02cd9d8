import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SessionEvents } from '../../core/session/session-events';

/**
 * For screens that ask the back end before they choose a register. Called when such a request begins, it gives
 * a function that tells whether the screen has been closed, or its user has signed out, since then: an
 * answer that comes later belongs to nobody.
 */
export function leavingWatch(): () => () => boolean {
  let departures = 0;
  const count = () => departures++;
  inject(SessionEvents).signedOut.pipe(takeUntilDestroyed()).subscribe({ next: count, complete: count });
  return () => {
    const before = departures;
    return () => departures !== before;
  };
}
