import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

/**
 * Marks requests to our own back end. Only these requests may carry the user's token. `HostInterceptor` sets the mark.
 */
export const TO_BACK_END = new HttpContextToken(() => false);

/**
 * Marks background requests, which the app sends on its own and not because of something that the user has done. If the
 * user has to sign in again, a background request fails without opening the sign-in page.
 */
export const IN_BACKGROUND = new HttpContextToken(() => false);

/**
 * Marks the test request that finds out whether the app is online again. If the user's sign-in has expired, this request
 * may renew it even if the sign-in server has just failed to answer.
 */
export const IS_PROBE = new HttpContextToken(() => false);

/**
 * Returns the context for a request that the app sends on its own, and not because of something that the user has done.
 * If the user has to sign in again, such a request fails without opening the sign-in page. Create a new context for
 * each request, because the interceptors store data about the request in it.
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
