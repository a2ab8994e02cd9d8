import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { map } from 'rxjs';

/**
 * Removes the field `responseMessage` from the back end's responses, because it isn't part of the requested data. The
 * field contains a text for the back end's own web pages.
 */
export const ResponseMessageInterceptor: HttpInterceptorFn = (request, next) =>
  next(request).pipe(
    map((event) => {
      if (!(event instanceof HttpResponse) || !hasMessage(event.body)) return event;
      const { responseMessage: _, ...body } = event.body;
      return event.clone({ body });
    }),
  );

function hasMessage(body: unknown): body is { responseMessage: unknown } {
  return (
    typeof body === 'object' && body !== null && 'responseMessage' in body && Boolean(body.responseMessage)
  );
}
