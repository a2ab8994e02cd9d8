import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  EMPTY,
  filter,
  first,
  type Observable,
  race,
  repeat,
  retry,
  skip,
  switchMap,
  throwError,
} from 'rxjs';
import { isDeviceFull } from '../core/storage/is-device-full';
import { GrowingPause } from '../core/timing/growing-pause';
import { MerchantLeftError } from './merchant-run';

/** After the first failure; each further pause is twice as long. */
const FIRST_PAUSE_MS = 2000;

/** Refusals that pass: a sign-in that is being renewed, a slow or a busy back end. */
const passing = [401, 408, 429];

/**
 * Runs a pass of a sync whenever it is due: now, and each `interval` after the last one. One that failed
 * is due again after a pause, or when the network returns. Ends only with the merchant.
 */
export function repeatPass(
  pass: () => Promise<void>,
  connectionChanged: Observable<boolean>,
  interval: number,
): Observable<void> {
  const networkReturns = connectionChanged.pipe(skip(1), filter(Boolean));
  const pause = new GrowingPause(FIRST_PAUSE_MS, interval);
  return connectionChanged.pipe(
    first(Boolean),
    switchMap(pass),
    catchError((error: unknown) => {
      if (!(error instanceof MerchantLeftError)) {
        console.warn('An offline sync has stopped; the next one goes on.', error);
      }
      return isLasting(error) ? EMPTY : throwError(() => error);
    }),
    retry({
      delay: (error) =>
        error instanceof MerchantLeftError ? throwError(() => error) : race(pause.over(), networkReturns),
    }),
    repeat({ delay: interval }),
    catchError(() => EMPTY),
  );
}

/** Nothing that trying again soon would change: the back end refuses, or the device is full. */
function isLasting(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) {
    return error.status >= 400 && error.status < 500 && !passing.includes(error.status);
  }
  return isDeviceFull(error);
}
