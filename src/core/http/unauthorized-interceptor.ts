import {
  HttpErrorResponse,
  type HttpEvent,
  type HttpInterceptorFn,
  type HttpRequest,
} from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, from, type Observable, switchMap, throwError } from 'rxjs';
import { PaymentUnderWay } from '../session/payment-under-way';
import { withToken } from './auth-token-interceptor';
import { IN_BACKGROUND, TO_BACK_END } from './back-end-request';
import { IdentityTokenService } from '../identity/identity-token-service';
import { SignInAgain } from '../identity/sign-in-again';
import type { Sent } from '../identity/token-renewal';

/**
 * An expired sign-in is renewed, and the request repeated once. While the user pool is silent that is as good as no
 * answer: the till goes on as without a network. Where only the user can sign in again, a request of theirs leads to
 * the sign-in page; one that the app sends by itself never does. Nothing stored is lost.
 */
export const UnauthorizedInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);
  const identity = inject(IdentityTokenService);
  const signInAgain = inject(SignInAgain);
  const payment = inject(PaymentUnderWay);

  const send = (
    signed: HttpRequest<unknown>,
    sent: Sent,
    isRepeated: boolean,
  ): Observable<HttpEvent<unknown>> =>
    next(signed).pipe(
      catchError((error: unknown) => {
        const fail = throwError(() => error);
        if (!(error instanceof HttpErrorResponse) || error.status !== 401) return fail;
        if (isRepeated) identity.refuse(sent);
        return from(identity.remedyFor(sent)).pipe(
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

  const letUserSignIn = async (sent: Sent) => {
    await payment.whenOver();
    // The payment may have taken its time.
    if ((await identity.remedyFor(sent)) !== 'user') return;
    await signInAgain.open();
  };

  return send(request, identity.current, false);
};
