import {
  HttpErrorResponse,
  type HttpEvent,
  type HttpInterceptorFn,
  type HttpRequest,
} from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, from, type Observable, switchMap, throwError } from 'rxjs';
import { IdentityTokenService } from '../identity/identity-token-service';
import { SignInAgain } from '../identity/sign-in-again';
import type { RequestSignIn } from '../identity/token-renewal';
import { PaymentUnderWay } from '../session/payment-under-way';
import { withToken } from './auth-token-interceptor';
import { IN_BACKGROUND, IS_PROBE, TO_BACK_END } from './back-end-request';

/**
 * Handles responses with status 401: renews the expired sign-in and repeats the request once.
 *
 * If the sign-in server doesn't answer, the request fails as if there were no network, and the app continues offline.
 * If the user has to enter the password again, the app opens the sign-in page, but keeps the cart and the unsent sales.
 * Requests that the app sends in the background don't open this page.
 */
export const UnauthorizedInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);
  const identity = inject(IdentityTokenService);
  const signInAgain = inject(SignInAgain);
  const payment = inject(PaymentUnderWay);

  const send = (
    signed: HttpRequest<unknown>,
    sent: RequestSignIn,
    isRepeated: boolean,
  ): Observable<HttpEvent<unknown>> =>
    next(signed).pipe(
      catchError((error: unknown) => {
        const fail = throwError(() => error);
        if (!(error instanceof HttpErrorResponse) || error.status !== 401) return fail;
        if (isRepeated) identity.reportRefusedToken(sent);
        return from(identity.remedyFor(sent, request.context.get(IS_PROBE))).pipe(
          switchMap((remedy) => {
            const { current } = identity;
            if (remedy === 'repeat' && !isRepeated) {
              return send(withToken(request, current.token), current, true);
            }
            if (remedy === 'no answer') {
              return throwError(() => new HttpErrorResponse({ status: 0, url: error.url ?? undefined }));
            }
            if (remedy === 'user' && !request.context.get(IN_BACKGROUND)) void letUserSignIn(sent);
            return fail;
          }),
        );
      }),
    );

  const letUserSignIn = async (sent: RequestSignIn) => {
    await payment.whenOver();
    // The sign-in page must not interrupt a payment, so the app may have waited here until a payment ended. The user
    // may have signed in or out during this time. So check whether the user still has to sign in.
    if ((await identity.remedyFor(sent)) !== 'user') return;
    await signInAgain.open();
  };

  return send(request, identity.current, false);
};
