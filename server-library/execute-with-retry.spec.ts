/*
 * Tests when the retry helper tries again, how long it waits and when it gives up, using handlers
 * that always fail.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { executeWithRetry } from './execute-with-retry';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('retries a failing operation after longer and longer delays, and finally throws its last error', async () => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const attempts: number[] = [];
  const start = Date.now();
  const beforeRetry = vi.fn();
  const run = executeWithRetry({
    // `push` returns the new length, which numbers the error messages from 1.
    handler: () => Promise.reject(new Error(`attempt ${attempts.push(Date.now() - start)}`)),
    beforeRetry,
    maxRetries: null,
  });
  // The expectation is attached before the timers run, so the rejection is already handled when it
  // occurs.
  const outcome = expect(run).rejects.toThrow('attempt 4');
  await vi.runAllTimersAsync();
  await outcome;
  // With a random value of 0.5, the waits are 120, 240 and 480 ms. `null` selects the default of
  // three retries.
  expect(attempts).toEqual([0, 120, 360, 840]);
  expect(beforeRetry).toHaveBeenCalledTimes(3);
});

it.each([{ maxRetries: 0 }, { shouldRetryOnError: () => false }])(
  'throws the first error of an operation if the options forbid a retry: %o',
  async (options) => {
    const handler = vi.fn().mockRejectedValue(new Error('no'));
    const beforeRetry = vi.fn();
    await expect(executeWithRetry({ handler, beforeRetry, ...options })).rejects.toThrow('no');
    expect(handler).toHaveBeenCalledOnce();
    expect(beforeRetry).not.toHaveBeenCalled();
  },
);
