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

/** After these HTTP statuses, another attempt may soon succeed, for example when the sign-in has been renewed (401). */
const temporaryStatuses = [401, 408, 429];

/**
 * Runs `pass` immediately, and again every `interval` milliseconds. After a temporary failure, it runs again sooner.
 * Ends when the merchant signs out.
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

/** Returns whether a retry after a few seconds would fail again, for example because the device is full. */
function isPermanent(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) {
    return error.status >= 400 && error.status < 500 && !temporaryStatuses.includes(error.status);
  }
  return isDeviceFull(error);
}
