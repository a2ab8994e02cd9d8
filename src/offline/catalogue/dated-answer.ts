import type { HttpResponse } from '@angular/common/http';
import { defer, map, type Observable } from 'rxjs';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /**
   * When the request was sent, according to the back end's clock. `undefined` if the browser hides the answer's `Date`
   * header.
   */
  readonly askedAt?: string;
}

/**
 * Adds the time of the request to the answer, because the next sync asks for changes since that time. The time is taken
 * from the back end's clock. If it came from the device and the device's clock were ahead, the next sync would miss
 * some changes. If the time is slightly too early, the next sync only loads a few changes again.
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
