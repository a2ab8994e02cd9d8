/*
 * Tests how a user's discount limit is looked up and how it is applied to a cart. Only the lookup
 * needs the signed-in `TestDevice`, because the limit comes from the back end or the device's
 * database. The other tests pass plain lines to `exceedsDiscountLimit`.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TestDevice } from '../offline/device.testing';
import { DiscountLimitService, exceedsDiscountLimit } from './discount-limit-service';

let device: TestDevice;
beforeEach(async () => {
  device = await TestDevice.open();
});
afterEach(() => device.close());

it('uses the user’s last known discount limit if the back end can’t be reached', async () => {
  await device.signIn('trainee@example.com');
  const limits = TestBed.inject(DiscountLimitService);
  expect(await limits.get(4)).toBe(10);

  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  device.beforeRequest = () => {
    throw new Error('The network is gone.');
  };
  // The successful call above stored the limit of user 4. The storage key contains the user ID, so
  // user 3, who was never looked up, gets `undefined`.
  expect([await limits.get(4), await limits.get(3)]).toEqual([10, undefined]);
  warning.mockRestore();
});

/**
 * `discountUpdated` sets the unit of `discountPercentage`: 10 % is 10 when it is false, but 0.1
 * when it is true.
 */
const line = (discountPercentage: number, discountUpdated = false, quantity = 1) => ({
  cartToken: 'line',
  quantity,
  discountPercentage,
  discountUpdated,
});

it('a user with a limit of 10 % can give a discount of up to 10 % on a line or on the whole cart', () => {
  const isAbove = (...lines: ReturnType<typeof line>[]) => exceedsDiscountLimit({ lines }, 10);
  expect([isAbove(line(0), line(10)), isAbove(line(0.10005, true))]).toEqual([false, false]);
  expect([isAbove(line(0), line(10.5)), isAbove(line(0.11, true))]).toEqual([true, true]);
  expect(exceedsDiscountLimit({ lines: [line(100)] }, undefined)).toBe(false);
});

it.each([
  ['sold as quoted', line(0.2, true, 2), false],
  ['10 % off the quoted price', line(28, false, 2), false],
  ['more than 10 % off the quoted price', line(28.1, false, 2), true],
  // In the next two cases, the cart has four units at 100 SAR each. Two of them were quoted at 20 % off, so the four
  // units cost 360 SAR instead of 400. The user may take off another 10 %, so the lowest allowed price is 324 SAR. That
  // is 19 % off 400 SAR.
  ['two units more than quoted, within the limit', line(0.19, true, 4), false],
  ['two units more than quoted, above the limit', line(0.195, true, 4), true],
  ['a product that wasn’t quoted, at the same discount', { ...line(0.2, true), cartToken: 'other' }, true],
])('applies the discount limit to the quoted price, but only for quoted units: %s', (_, sold, isAbove) => {
  // The quote is above the limit, so two quoted units may cost 0.8 × 0.9 = 0.72 of the full price:
  // 28 % off passes.
  const quoted = { quantities: { line: 2 }, isLimit: false, discountShare: 0.2 };
  expect(exceedsDiscountLimit({ lines: [sold], quoted }, 10)).toBe(isAbove);
});

it('if a quotation already contains the user’s maximum discount, the sale can’t add another discount', () => {
  // This quote isn't above the limit, so the lowest price stays at 0.9. Applied to the quoted
  // price, the limit would allow 0.81, and 19 % would pass.
  const quoted = { quantities: { line: 1 }, isLimit: false, discountShare: 0.1 };
  expect(exceedsDiscountLimit({ lines: [line(10)], quoted }, 10)).toBe(false);
  expect(exceedsDiscountLimit({ lines: [line(19)], quoted }, 10)).toBe(true);
});
