import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

/** `HostInterceptor` sets this on requests to our own back end. Only these requests may carry the user's token. */
export const TO_BACK_END = new HttpContextToken(() => false);

/**
 * Marks background requests, which the app sends without any action of the user. If such a request needs a new sign-in,
 * the user stays on the current page.
 */
export const IN_BACKGROUND = new HttpContextToken(() => false);

/**
 * Returns the context that marks a request as a background request. Create a new one for each request, because the
 * interceptors also write into it.
 */
export function inBackground(): HttpContext {
  return new HttpContext().set(IN_BACKGROUND, true);
}

/** Whether the request goes to a pre-signed storage URL. Any change to such a request makes its signature invalid. */
export function isPresigned(request: HttpRequest<unknown>): boolean {
  return request.urlWithParams.includes('X-Amz-Algorithm');
}
