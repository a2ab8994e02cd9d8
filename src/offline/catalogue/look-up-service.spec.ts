/*
 * Runs a look-up against a simulated back end and device on a fake clock, and records which answer
 * arrives at which millisecond. Each row of the table sets the back end's delay or failure, the
 * device's answer and, in some rows, the moment the network is lost. The test then compares the
 * whole record and requires that the look-up has ended.
 */
import { TestBed } from '@angular/core/testing';
import { delay, map, of, timer } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { openTestShop } from '../../sell-pages/open-shop.testing';
import { LookUpService } from './look-up-service';

const answers = (afterMs: number) => of('back end').pipe(delay(afterMs));
/**
 * The error is thrown after the timer fires, so the request fails at `afterMs` and not on
 * subscribing.
 */
const fails = (afterMs: number) =>
  timer(afterMs).pipe(
    map((): string => {
      throw new Error('No answer.');
    }),
  );

// The clock is faked only after the shop has opened, so that opening it runs on real timers.
beforeEach(async () => {
  await openTestShop('look-up', LookUpService);
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The keys of `told` are milliseconds since the question. With the network lost at 700, the device
// answers at 700 instead of waiting until 2,000, and the back end's answer due at 1,900 is
// dropped.
it.each([
  { backEnd: answers(1_900), device: 'device', told: { 1_900: 'back end' } },
  { backEnd: answers(4_000), device: 'device', told: { 2_000: 'device', 4_000: 'back end' } },
  { backEnd: answers(4_000), device: undefined, told: { 4_000: 'back end' } },
  { backEnd: answers(60_000), warns: true, device: 'device', told: { 2_000: 'device' } },
  { backEnd: fails(100), warns: true, device: 'device', told: { 100: 'device' } },
  { backEnd: fails(100), warns: true, device: undefined, told: {} },
  { backEnd: answers(1_900), device: 'device', offlineAt: 700, told: { 700: 'device' } },
  { backEnd: answers(1_900), device: undefined, offlineAt: 700, told: {} },
])(
  'asks the device if the back end is slow or down (case %#)',
  async ({ backEnd, warns, device, offlineAt, told }) => {
    if (warns) expectInConsole('A look-up failed in the back end or on the device.');
    const begin = Date.now();
    const heard: Record<number, string> = {};
    let hasEnded = false;
    TestBed.inject(LookUpService)
      .ask(backEnd, () => Promise.resolve(device))
      .subscribe({
        next: (answer) => (heard[Date.now() - begin] = answer),
        complete: () => (hasEnded = true),
      });
    if (offlineAt) {
      await vi.advanceTimersByTimeAsync(offlineAt);
      vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
      // The stub changes only what is read from the browser. The event is what announces the
      // change to a look-up that is already running.
      window.dispatchEvent(new Event('offline'));
    }
    // The request limit has to run out within this time, because the answer due after 60,000 ms
    // must end in a warning and a completed look-up.
    await vi.advanceTimersByTimeAsync(30_000);
    expect(heard).toEqual(told);
    expect(hasEnded).toBe(true);
  },
);
