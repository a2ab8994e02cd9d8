import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

/**
 * Marks requests to our own back end. Only these requests may carry the user's token. `HostInterceptor` sets the mark.
 */
export const TO_BACK_END = new HttpContextToken(() => false);

/**
 * Marks requests that the app sends on its own. They never open the sign-in page, even if the user has to sign in
 * again.
 */
export const IN_BACKGROUND = new HttpContextToken(() => false);

/**
 * Returns the context for a request that must not open the sign-in page. Use it for one request only, because
 * interceptors store data in it.
 */
export function inBackground(): HttpContext {
  return new HttpContext().set(IN_BACKGROUND, true);
}

/**
 * Whether the request goes to a pre-signed storage URL. Interceptors must not change such a request, because the
 * storage would then reject its signature.
 */
export function isPresigned(request: HttpRequest<unknown>): boolean {
  return request.urlWithParams.includes('X-Amz-Algorithm');
}
