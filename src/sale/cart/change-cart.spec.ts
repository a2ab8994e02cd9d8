import { expect, it } from 'vitest';
import { rules, sellItem } from './cart-test-data';
import { changeCart } from './change-cart';
import { emptyCart } from './sale-cart';

it.each([false, true])('adds (newer: %s)', (isPosReborn) => {
  let { cart } = changeCart(emptyCart(), { type: 'add', item: sellItem(1, 100) }, { ...rules, isPosReborn });
  ({ cart } = changeCart(cart, { type: 'add', item: sellItem(1, 100) }, { ...rules, isPosReborn }));
  ({ cart } = changeCart(
    cart,
    { type: 'generalDiscount', discount: { type: 'fixed', amount: 20 } },
    { ...rules, isPosReborn },
  ));
  expect(cart.totals).toMatchObject({ subtotal: 200, discount: 20, tax: 27, total: 207, itemCount: 2 });
});
