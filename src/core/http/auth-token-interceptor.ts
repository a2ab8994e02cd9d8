import type { HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { inject } from '@angular/core';
import { from, switchMap } from 'rxjs';
import { IdentityTokenService } from '../identity/identity-token-service';
import { TO_BACK_END } from './back-end-request';

/** Adds the user's identity token to requests to our own back end, and to no other requests. */
export const AuthTokenInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);
  const identity = inject(IdentityTokenService);
  return from(identity.whenTokenRestored()).pipe(switchMap(({ token }) => next(withToken(request, token))));
};

export function withToken<T>(request: HttpRequest<T>, token: string | null): HttpRequest<T> {
  return token === null ? request : request.clone({ setHeaders: { Authorization: `Bearer ${token}` } });
}
