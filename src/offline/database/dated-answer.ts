import type { HttpResponse } from '@angular/common/http';
import { defer, map, type Observable } from 'rxjs';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /** when it was asked for, by the back end's clock */
  readonly askedAt: string;
}

/**
 * The time from which changes are to be fetched after this answer. By the clock of a device that runs
 * ahead, whatever happened in between would be missed for ever; a little too early does no harm.
 */
export function dated(answer: Observable<HttpResponse<ArrayBuffer>>): Observable<DatedAnswer> {
  return defer(() => {
    const asked = Date.now();
    const start = performance.now();
    return answer.pipe(
      map(({ body, headers }) => {
        const answered = Date.parse(headers.get('Date') ?? '');
        const askedAt = Number.isNaN(answered) ? asked : answered - (performance.now() - start);
        return { bytes: body ?? new ArrayBuffer(), askedAt: new Date(askedAt).toISOString() };
      }),
    );
  });
}
