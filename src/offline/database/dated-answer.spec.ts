/*
 * Checks both sources of `askedAt`: the token's `iat`, in seconds, and the `Date` header.
 */
import { HttpHeaders, HttpResponse } from '@angular/common/http';
import { firstValueFrom, of } from 'rxjs';
import { expect, it } from 'vitest';
import { dated } from './dated-answer';

it('takes the time of the sign-in where the answer’s date is hidden', async () => {
  const token = `header.${btoa(JSON.stringify({ sub: 'huda', iat: 1_800_000_000 }))}.signature`;
  const askedAt = async (headers?: HttpHeaders) =>
    (
      await firstValueFrom(
        dated(of(new HttpResponse<ArrayBuffer>({ headers })), () => Promise.resolve(token)),
      )
    ).askedAt;
  expect(await askedAt()).toBe('2027-01-15T08:00:00.000Z');
  // The time spent waiting is subtracted from the header's 09:00:01, so even a few milliseconds
  // turn the result into 09:00:00.
  expect(await askedAt(new HttpHeaders({ Date: 'Fri, 15 Jan 2027 09:00:01 GMT' }))).toMatch(/T09:00:0[01]/);
});
