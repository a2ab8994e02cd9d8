import type { HttpResponse } from '@angular/common/http';
import { defer, forkJoin, map, type Observable } from 'rxjs';
import { identityClaims } from '../identity-claims';

export interface DatedAnswer {
  readonly bytes: ArrayBuffer;
  /** when it was asked for, by the back end's clock, or somewhat earlier */
  readonly askedAt: string;
}

/**
 * The time from which changes are to be fetched after this answer. By the clock of a device that runs
 * ahead, whatever happened in between would be missed for ever; a little too early does no harm. Where
 * the answer's own date is hidden from the app, the token that the request carried was issued before it.
 */
export function dated(
  answer: Observable<HttpResponse<ArrayBuffer>>,
  identityToken: () => Promise<string | null>,
): Observable<DatedAnswer> {
  return defer(() => {
    const start = performance.now();
    const arrived = answer.pipe(
      map(({ body, headers }) => ({
        bytes: body ?? new ArrayBuffer(),
        askedAt: Date.parse(headers.get('Date') ?? '') - (performance.now() - start),
      })),
    );
    return forkJoin([arrived, defer(identityToken)]).pipe(
      map(([{ bytes, askedAt }, token]) => {
        const issuedAt = (identityClaims(token)?.iat ?? 0) * 1000;
        return { bytes, askedAt: new Date(Number.isNaN(askedAt) ? issuedAt : askedAt).toISOString() };
      }),
    );
  });
}
