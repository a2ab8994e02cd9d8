import type { HttpResponse } from '@angular/common/http';
import { defer, map, type Observable } from 'rxjs';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /**
   * The time of the request on the back end's clock, as an ISO string. `undefined` if the response has no readable
   * `Date` header.
   */
  readonly askedAt?: string;
}

/** Adds the time of the request, so that the next sync can ask for all changes since then. */
export function withRequestTime(answer: Observable<HttpResponse<ArrayBuffer>>): Observable<DatedAnswer> {
  return defer(() => {
    const start = performance.now();
    return answer.pipe(
      map(({ body, headers }) => {
        // The device's clock may be wrong, so use the back end's clock.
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
