import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

/** Set by `HostInterceptor` on requests that go to our own back end: only they may carry the user's token. */
export const TO_BACK_END = new HttpContextToken(() => false);

/**
 * Set on requests that the app sends by itself: where they find the sign-in refused for good, the user stays on
 * the page.
 */
export const IN_BACKGROUND = new HttpContextToken(() => false);

/** For the options of such a request. Each needs its own. */
export function inBackground(): HttpContext {
  return new HttpContext().set(IN_BACKGROUND, true);
}

/** Pre-signed storage addresses carry their own signature, which any change would break. */
export function isPresigned(request: HttpRequest<unknown>): boolean {
  return request.urlWithParams.includes('X-Amz-Algorithm');
}
