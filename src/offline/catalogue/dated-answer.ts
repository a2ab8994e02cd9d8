import type { HttpResponse } from '@angular/common/http';
import { defer, map, type Observable } from 'rxjs';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /** when it was asked for, by the back end's clock; undefined where the browser hides the answer's date */
  readonly askedAt?: string;
}

/**
 * The time from which changes are to be fetched after this answer. By the clock of a device that runs
 * ahead, whatever happened in between would be missed for ever; a little too early does no harm.
 */
export function dated(answer: Observable<HttpResponse<ArrayBuffer>>): Observable<DatedAnswer> {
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
