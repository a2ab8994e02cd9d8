import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { finalize, tap } from 'rxjs';
import { TO_BACK_END } from '../http/back-end-request';
import { BackEndReach, isAnswer } from './back-end-reach';

/**
 * If a request gets no response within this time, a small test request finds out whether the back end can be reached.
 * A slow request alone doesn't mean that the app is offline, because the response may be large.
 */
const SILENCE_MS = 8_000;

/**
 * Tells `BackEndReach` whether requests get a response. In `withInterceptors`, list this interceptor before
 * `UnauthorizedInterceptor`, which repeats a request if the user's sign-in has expired. This way, only the result of
 * the repeated request counts.
 */
export const ReachInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);
  const reach = inject(BackEndReach);
  const silence = setTimeout(() => reach.reportNoAnswer(), SILENCE_MS);
  return next(request).pipe(
    tap({
      next: (event) => {
        if (event instanceof HttpResponse) reach.reportAnswer();
      },
      error: (error: unknown) => (isAnswer(error) ? reach.reportAnswer() : reach.reportNoAnswer()),
    }),
    finalize(() => clearTimeout(silence)),
  );
};
