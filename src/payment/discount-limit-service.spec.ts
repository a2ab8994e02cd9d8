import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TestDevice } from '../offline/test-device';
import { DiscountLimitService, exceedsDiscountLimit } from './discount-limit-service';

let device: TestDevice;
beforeEach(async () => {
  device = await TestDevice.open();
});
afterEach(() => device.close());

it('remembers how much discount a user may give while the back end can’t be asked', async () => {
  await device.signIn('trainee@example.com');
  const limits = TestBed.inject(DiscountLimitService);
  expect(await limits.get(4)).toBe(10);

  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  device.beforeRequest = () => {
    throw new Error('The network is gone.');
  };
  expect([await limits.get(4), await limits.get(3)]).toEqual([10, undefined]);
  warning.mockRestore();
});

it('counts a line’s own discount and its share of the general one', () => {
  const line = (discountPercentage: number, discountUpdated = false) => ({
    discountPercentage,
    discountUpdated,
  });
  const isAbove = (...lines: ReturnType<typeof line>[]) => exceedsDiscountLimit(lines, 10);
  expect([isAbove(line(0), line(10)), isAbove(line(0.10005, true))]).toEqual([false, false]);
  expect([isAbove(line(0), line(10.5)), isAbove(line(0.11, true))]).toEqual([true, true]);
  expect(exceedsDiscountLimit([line(100)], undefined)).toBe(false);
});
