import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { finalize, tap } from 'rxjs';
import { BackEndReach, isAnswer } from './back-end-reach';
import { TO_BACK_END } from '../http/back-end-request';

/** Large answers may take longer; then the back end is asked for a small one meanwhile. */
const SILENCE_MS = 8_000;

/** Notices whether the back end answers, once an expired sign-in is renewed. */
export const ReachInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);
  const reach = inject(BackEndReach);
  const silence = setTimeout(() => reach.doubt(), SILENCE_MS);
  return next(request).pipe(
    tap({
      next: (event) => {
        if (event instanceof HttpResponse) reach.confirm();
      },
      error: (error: unknown) => (isAnswer(error) ? reach.confirm() : reach.doubt()),
    }),
    finalize(() => clearTimeout(silence)),
  );
};
