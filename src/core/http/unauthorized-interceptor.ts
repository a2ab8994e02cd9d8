import { HttpErrorResponse, type HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { tap } from 'rxjs';
import { StorageService } from '../storage-service';
import { LocalKey } from '../storage-keys';
import { IN_BACKGROUND, TO_BACK_END } from './back-end-request';

/** An expired sign-in leads to the sign-in page. Nothing stored is lost, and the caller still learns of it. */
export const UnauthorizedInterceptor: HttpInterceptorFn = (request, next) => {
  const router = inject(Router);
  const storage = inject(StorageService);
  return next(request).pipe(
    tap({
      error: (error: unknown) => {
        if (!(error instanceof HttpErrorResponse) || error.status !== 401) return;
        if (!request.context.get(TO_BACK_END) || request.context.get(IN_BACKGROUND)) return;
        void router.navigateByUrl(
          storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language',
        );
      },
    }),
  );
};
