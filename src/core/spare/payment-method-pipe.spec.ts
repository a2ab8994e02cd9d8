import { expect, it } from 'vitest';
import { PaymentMethodPipe } from './payment-method-pipe';

it('knows the names of the phone’s own card terminal', () => {
  const pipe = new PaymentMethodPipe();
  expect([' SoftPOS ', 'Velmo Pay', 'Card', undefined].map((name) => pipe.transform(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
