/*
 * Lets the back end refuse sales because a product has run short, and checks the data from which
 * `CartMessageService.textOf` builds the cashier's message. Stock is changed through
 * `callDevSwitch` after the product is in the cart, so the cart has no reason to refuse it. The
 * steps run once per API.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { CartMessageService } from '../../sale/cart/cart-message-service';
import { newer, older, TestTill } from '../till.testing';

let till: TestTill;
afterEach(() => till.close());

it.each([
  { api: 'older', seller: older },
  { api: 'newer', seller: newer },
])(
  'if the back end refuses a sale, the cashier reads which product is short and how many are left ($api API)',
  async ({ seller }) => {
    till = await TestTill.open(seller);
    const textOf = vi.spyOn(TestBed.inject(CartMessageService), 'textOf');
    const message = () => textOf.mock.lastCall?.[0];
    // Sell a six-pack of cola and a gift set with two mugs. Meanwhile, other devices sell the single bottles and mugs.
    await till.add('7001');
    await till.device.callDevSwitch('product', { sku: '2014', quantity: 1 });
    await till.payInCash();
    expect(message()).toMatchObject({ reason: 'moreThanAvailable', name: 'Mug', left: 1 });

    await till.device.callDevSwitch('product', { sku: '2014', quantity: 9 });
    await till.add('4006');
    // A six-pack needs six bottles, so five are one too few. The message counts single bottles,
    // not packs.
    await till.device.callDevSwitch('product', { sku: '4001', quantity: 5 });
    await till.payInCash();
    expect(message()).toMatchObject({ name: 'Cola', left: 5 });

    expectInConsole('The stock of a refused product could not be loaded.');
    // Only the stock lookup fails, so the refusal still arrives. The message then keeps its reason
    // and name but has no `left`.
    till.device.beforeRequest = (path) => {
      if (path.includes('/scanner/')) throw new Error('The network is gone.');
    };
    await till.payInCash();
    expect(message()).toEqual({
      reason: 'moreThanAvailable',
      name: expect.stringContaining('Cola') as string,
    });
  },
);
