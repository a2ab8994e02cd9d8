import { expect, it } from 'vitest';
import { PaymentMethodPipe } from './payment-method-pipe';

it('tells from the name of a payment method whether it uses the phone as a card terminal', () => {
  const pipe = new PaymentMethodPipe();
  expect([' SoftPOS ', 'Velmo Pay', 'Card', undefined].map((name) => pipe.transform(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
