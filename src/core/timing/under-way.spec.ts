/*
 * Follows three overlapping payments, two ended by hand and one tracked by its promise, and checks
 * that `whenOver` resolves only after the last.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { UnderWay } from './under-way';

it('an automatic sign-out waits until all payments in progress have ended, even if one of them fails', async () => {
  const payment = TestBed.runInInjectionContext(() => new UnderWay());
  // With nothing in progress, this resolves without any payment having to end.
  await payment.whenOver();
  const [endFirst, endSecond] = [payment.begin(), payment.begin()];
  const third = Promise.withResolvers<never>();
  const tracked = payment.track(third.promise);
  let isGone = false;
  const exit = payment.whenOver().then(() => (isGone = true));

  // Repeated calls count once, so the count goes from 3 to 2. Otherwise three calls would bring it
  // to 0.
  endFirst();
  endFirst();
  endFirst();
  await Promise.resolve();
  expect([payment.isUnderWay(), isGone]).toEqual([true, false]);
  endSecond();
  await Promise.resolve();
  expect([payment.isUnderWay(), isGone]).toEqual([true, false]);
  third.reject(new Error('The card was refused.'));
  await expect(tracked).rejects.toThrow('The card was refused.');
  await exit;
  expect(payment.isUnderWay()).toBe(false);
});
