import { HttpErrorResponse } from '@angular/common/http';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MerchantLeftError } from './merchant-run';
import { repeatPass } from './repeat-pass';
import { expectInConsole } from '../core/console.testing';

const HOUR = 3_600_000;
const refusal = (status: number) => new HttpErrorResponse({ status });
const full = new DOMException('The device is full.', 'QuotaExceededError');

let connection: BehaviorSubject<boolean>;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  connection = new BehaviorSubject(true);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Returns the times at which passes start, in seconds. The first passes fail with these errors, the later ones succeed.
 */
function begins(errors: readonly unknown[] = []): number[] {
  const times: number[] = [];
  if (errors.some((error) => !(error instanceof MerchantLeftError)))
    expectInConsole('An offline sync has stopped; the next one goes on.');
  const pass = () => {
    const error = errors[times.length];
    times.push(Date.now() / 1000);
    return error ? Promise.reject(error as Error) : Promise.resolve();
  };
  repeatPass(pass, connection, HOUR).subscribe();
  return times;
}

it.each([
  ['every hour', [], [0, 3600, 7200]],
  ['again after growing pauses', [new Error(), refusal(503), refusal(401)], [0, 2, 6, 14, 3614, 7214]],
  ['again an hour after a refusal', [refusal(403), new Error()], [0, 3600, 3602, 7202]],
  ['again an hour after the device was full', [full], [0, 3600, 7200]],
  ['only once if the merchant signs out', [new MerchantLeftError()], [0]],
])('runs a sync %s', async (_, errors, expected) => {
  const times = begins(errors);
  await vi.advanceTimersByTimeAsync(2.01 * HOUR);
  expect(times).toEqual(expected);
});

it('waits for the network, and starts a sync as soon as the network returns', async () => {
  connection.next(false);
  const times = begins([new Error(), new Error(), new Error()]);
  await vi.advanceTimersByTimeAsync(60_000);
  connection.next(true);
  await vi.advanceTimersByTimeAsync(7000);
  connection.next(false);
  connection.next(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(times).toEqual([60, 62, 66, 67]);
});
