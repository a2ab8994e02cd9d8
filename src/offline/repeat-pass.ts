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
import { RetryDelay } from '../core/timing/retry-delay';
import { MerchantLeftError } from './merchant-run';

/** The pause after the first failed sync. After each further failure, the pause is twice as long. */
const FIRST_PAUSE_MS = 2000;

/**
 * HTTP statuses after which another attempt may soon succeed: 401 while the sign-in is being renewed, 408 and 429 while
 * the back end is slow or busy.
 */
const temporaryStatuses = [401, 408, 429];

/**
 * Runs `pass`, such as a sync, immediately, and repeats it each time `interval` milliseconds have passed. If a run
 * fails for a temporary reason, the next one starts after a shorter pause, or as soon as the network returns. Stops
 * when the merchant signs out.
 */
export function repeatPass(
  pass: () => Promise<void>,
  connectionChanged: Observable<boolean>,
  interval: number,
): Observable<void> {
  const networkReturns = connectionChanged.pipe(skip(1), filter(Boolean));
  const pause = new RetryDelay(FIRST_PAUSE_MS, interval);
  return connectionChanged.pipe(
    first(Boolean),
    switchMap(pass),
    catchError((error: unknown) => {
      if (!(error instanceof MerchantLeftError)) {
        console.warn('A background sync failed. The app will run it again.', error);
      }
      return isPermanent(error) ? EMPTY : throwError(() => error);
    }),
    retry({
      delay: (error) =>
        error instanceof MerchantLeftError ? throwError(() => error) : race(pause.wait(), networkReturns),
    }),
    repeat({ delay: interval }),
    catchError(() => EMPTY),
  );
}

/**
 * Returns `true` if the back end refuses the request or the device has no free storage. A retry after a few seconds
 * would then fail again, so the app waits until the next regular sync.
 */
function isPermanent(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) {
    return error.status >= 400 && error.status < 500 && !temporaryStatuses.includes(error.status);
  }
  return isDeviceFull(error);
}
