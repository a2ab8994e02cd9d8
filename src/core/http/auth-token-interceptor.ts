import type { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { from, switchMap } from 'rxjs';
import { SecureStorageService } from '../secure-storage-service';
import { SecureKey } from '../storage-keys';
import { TO_BACK_END } from './back-end-request';

/** Signs requests to our own back end with the identity token. No other host ever sees it. */
export const AuthTokenInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(TO_BACK_END)) return next(request);

  return from(inject(SecureStorageService).getItem(SecureKey.idToken)).pipe(
    switchMap((token) =>
      next(token === null ? request : request.clone({ setHeaders: { Authorization: `Bearer ${token}` } })),
    ),
  );
};
