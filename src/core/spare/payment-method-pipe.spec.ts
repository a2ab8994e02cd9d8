/*
 * Tests that spaces around a name don't matter, and that a missing name gives false instead of an
 * error.
 */
import { expect, it } from 'vitest';
import { PaymentMethodPipe } from './payment-method-pipe';

it('a payment method that uses the phone as a card terminal is recognised by its name', () => {
  const pipe = new PaymentMethodPipe();
  expect([' SoftPOS ', 'Velmo Pay', 'Card', undefined].map((name) => pipe.transform(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
