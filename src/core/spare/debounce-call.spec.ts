/*
 * Tests with fake timers that each call restarts the wait.
 */
import { expect, it, vi } from 'vitest';
import { debounceCall } from './debounce-call';

it('calls a debounced function once after several quick calls, with the last arguments', () => {
  vi.useFakeTimers();
  const shown: string[] = [];
  const show = debounceCall((text: string) => shown.push(text), 400);
  for (const text of ['a', 'b', 'c']) {
    show(text);
    vi.advanceTimersByTime(100);
  }
  // The calls come at 0, 100 and 200 ms, and the clock now stands at 300. The last call is due at
  // 600, so 299 ms more is just too early.
  vi.advanceTimersByTime(299);
  expect(shown).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(shown).toEqual(['c']);
  vi.useRealTimers();
});
