/*
 * Checks when `repeatPass` starts its runs, on a fake clock that the tests move forward by hand.
 * The helper `begins` subscribes with a pass that fails in a given order and notes each start
 * time, while `connection` plays the network.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { MerchantLeftError } from './merchant-run';
import { repeatPass } from './repeat-pass';

const HOUR = 3_600_000;
const refusal = (status: number) => new HttpErrorResponse({ status });
const full = new DOMException('The device is full.', 'QuotaExceededError');

let connection: BehaviorSubject<boolean>;

beforeEach(() => {
  // Starting at 0 makes the recorded times equal the seconds since the test began.
  vi.useFakeTimers({ now: 0 });
  connection = new BehaviorSubject(true);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Starts a repeated sync. Returns a list to which each run of the sync adds its start time in seconds. If `errors`
 * contains two errors, for example, the first two runs fail with these errors, and all later runs succeed.
 */
function begins(errors: readonly unknown[] = []): number[] {
  const times: number[] = [];
  if (errors.some((error) => !(error instanceof MerchantLeftError)))
    expectInConsole('A background sync failed. The app will run it again.');
  const pass = () => {
    // Read this before the push: the number of earlier runs is the index of this run's error. Past
    // the end it is `undefined`, so the run succeeds.
    const error = errors[times.length];
    times.push(Date.now() / 1000);
    return error ? Promise.reject(error as Error) : Promise.resolve();
  };
  repeatPass(pass, connection, HOUR).subscribe();
  return times;
}

// Three temporary failures give pauses of 2, 4 and 8 seconds, so runs start at 0, 2, 6 and 14,
// then hourly. A 403 waits the full hour, and the next failure still pauses for only 2 seconds.
it.each([
  ['no failure', [], [0, 3600, 7200]],
  ['several temporary failures', [new Error(), refusal(503), refusal(401)], [0, 2, 6, 14, 3614, 7214]],
  ['the back end refuses the request', [refusal(403), new Error()], [0, 3600, 3602, 7202]],
  ['the device is full', [full], [0, 3600, 7200]],
  ['the merchant signs out, which ends the syncs', [new MerchantLeftError()], [0]],
])('syncs every hour, but sooner after a temporary failure (case: %s)', async (_, errors, expected) => {
  const times = begins(errors);
  // This is 7236 seconds, enough to include the run at 7214.
  await vi.advanceTimersByTimeAsync(2.01 * HOUR);
  expect(times).toEqual(expected);
});

it('starts a sync as soon as there is a network, even during the pause after a failed sync', async () => {
  connection.next(false);
  const times = begins([new Error(), new Error(), new Error()]);
  await vi.advanceTimersByTimeAsync(60_000);
  connection.next(true);
  await vi.advanceTimersByTimeAsync(7000);
  // The third failure, at 66, would pause for 8 seconds, until 74. The network's return at 67 cuts
  // that short.
  connection.next(false);
  connection.next(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(times).toEqual([60, 62, 66, 67]);
});
