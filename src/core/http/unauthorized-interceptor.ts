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
import { IN_BACKGROUND, TO_BACK_END } from './back-end-request';

/** Handles responses with status 401: renews the expired sign-in and repeats the request once. */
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
        return from(identity.remedyFor(sent)).pipe(
          switchMap((remedy) => {
            const { current } = identity;
            if (remedy === 'repeat' && !isRepeated) {
              return send(withToken(request, current.token), current, true);
            }
            if (remedy === 'no answer') {
              // Act as if there were no network (status 0), so that the app continues offline.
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
    // The app may have waited a while for a payment to end. So check again whether the user still has to sign in.
    if ((await identity.remedyFor(sent)) !== 'user') return;
    // Open the sign-in page without signing the user out, so that the cart is kept.
    await signInAgain.open();
  };

  return send(request, identity.current, false);
};
