import type { HttpInterceptorFn } from '@angular/common/http';
import { environment } from '../../environments/environment';
import { isPresigned, TO_BACK_END } from './back-end-request';

const targets = new Map(environment.hosts.map(({ prefix, target }) => [prefix, target]));

/**
 * Sends requests with URLs such as "/api/taxes" to the back end: replaces "/api" with the back end's address. Also
 * marks these requests with `TO_BACK_END`, so that another interceptor adds the user's token to them.
 */
export const HostInterceptor: HttpInterceptorFn = (request, next) => {
  if (isPresigned(request) || request.params.get('external')) return next(request);

  const prefix = pathPrefix(request.url);
  const target = targets.get(prefix);
  if (target === undefined) {
    return next(
      request.clone({ setHeaders: { 'Content-Type': 'application/json', Accept: 'application/json' } }),
    );
  }
  const path = request.url.replace(prefix, '').replace(/^\//, '');
  request.context.set(TO_BACK_END, true);
  return next(request.clone({ url: `${target.replace(/\/$/, '')}/${path}` }));
};

function pathPrefix(url: string): string {
  return url === '' ? '/api' : url.slice(0, Math.max(0, url.indexOf('/', 1)));
}
