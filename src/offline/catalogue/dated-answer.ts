import type { HttpResponse } from '@angular/common/http';
import { defer, map, type Observable } from 'rxjs';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /**
   * The time of the request on the back end's clock, as an ISO string. `undefined` if the browser doesn't let the app
   * read the `Date` header of the response.
   */
  readonly askedAt?: string;
}

/**
 * Adds the time of the request, `askedAt`, to the back end's response. The next sync asks for all changes since this
 * time. `askedAt` comes from the back end's clock, because the device's clock may be ahead, and the next sync would
 * then miss changes.
 */
export function withRequestTime(answer: Observable<HttpResponse<ArrayBuffer>>): Observable<DatedAnswer> {
  return defer(() => {
    const start = performance.now();
    return answer.pipe(
      map(({ body, headers }) => {
        const answeredAt = Date.parse(headers.get('Date') ?? '');
        const askedAt = answeredAt - (performance.now() - start);
        return {
          bytes: body ?? new ArrayBuffer(),
          askedAt: Number.isNaN(askedAt) ? undefined : new Date(askedAt).toISOString(),
        };
      }),
    );
  });
}
