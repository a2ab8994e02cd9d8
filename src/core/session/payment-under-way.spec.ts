/*
 * Tests that whenOver resolves at once while nothing is under way, and otherwise waits until each
 * payment that has begun has also ended.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { PaymentUnderWay } from './payment-under-way';

it('makes a forced page change wait until the last payment has ended', async () => {
  const payment = TestBed.inject(PaymentUnderWay);
  await payment.whenOver();
  const [endFirst, endSecond] = [payment.begin(), payment.begin()];
  let isGone = false;
  const exit = payment.whenOver().then(() => (isGone = true));

  endFirst();
  // Ending the same payment twice must count once, or the second payment would lose its
  // protection.
  endFirst();
  await Promise.resolve();
  expect([payment.isUnderWay(), isGone]).toEqual([true, false]);
  endSecond();
  await exit;
  expect(payment.isUnderWay()).toBe(false);
});
