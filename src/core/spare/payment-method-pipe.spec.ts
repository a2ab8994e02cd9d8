import { expect, it } from 'vitest';
import { PaymentMethodPipe } from './payment-method-pipe';

it('recognises payment methods that use the phone as a card terminal', () => {
  const pipe = new PaymentMethodPipe();
  expect([' SoftPOS ', 'Velmo Pay', 'Card', undefined].map((name) => pipe.transform(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
