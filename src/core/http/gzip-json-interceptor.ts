import {
  HttpErrorResponse,
  type HttpEvent,
  type HttpInterceptorFn,
  HttpResponse,
} from '@angular/common/http';
import { catchError, concatMap, of, throwError } from 'rxjs';
import { TO_BACK_END } from './back-end-request';
import { unzipText } from './unzip-text';

/**
 * Decompresses and parses the back end's JSON responses. The back end marks compressed responses with custom headers
 * that browsers don't know, so the browser doesn't decompress them. That is why this interceptor requests all JSON
 * responses as bytes.
 */
export const GzipJsonInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.responseType !== 'json' || !request.context.get(TO_BACK_END)) return next(request);

  return next(request.clone({ responseType: 'arraybuffer' })).pipe(
    concatMap((event) => (event instanceof HttpResponse ? parseBody(event) : of(event))),
    catchError((error: unknown) => throwError(() => withParsedBody(error))),
  );
};

async function parseBody(response: HttpResponse<unknown>): Promise<HttpEvent<unknown>> {
  const bytes = response.body as ArrayBuffer | null;
  if (bytes === null || bytes.byteLength === 0) return response.clone({ body: null });

  const isZipped =
    response.headers.get('X-Content-Encoding') === 'gzip' &&
    response.headers.get('X-Content-Unzip-Type') === 'application/json';
  const text = isZipped ? await unzipText(bytes) : new TextDecoder().decode(bytes);
  try {
    return response.clone({ body: JSON.parse(text) as unknown });
  } catch (error) {
    throw new HttpErrorResponse({
      error: { error, text },
      headers: response.headers,
      status: response.status,
      url: response.url ?? undefined,
    });
  }
}

/**
 * Parses the body of an error response, because it can contain a message that callers show to the user. The body
 * arrives as bytes, because the interceptor has requested bytes instead of JSON.
 */
function withParsedBody(error: unknown): unknown {
  if (!(error instanceof HttpErrorResponse) || !(error.error instanceof ArrayBuffer)) return error;
  const text = new TextDecoder().decode(error.error);
  return new HttpErrorResponse({
    error: parseOrText(text),
    headers: error.headers,
    status: error.status,
    url: error.url ?? undefined,
  });
}

function parseOrText(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
