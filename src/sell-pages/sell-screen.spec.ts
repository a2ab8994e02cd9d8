/*
 * Checks how `SellScreen` reacts to a changing network and to `enter()`, by looking at the cart,
 * the local storage and the HTTP requests. The shop is set up again before each test, and
 * `turnNetwork` simulates the connection.
 */
import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SellType } from '../core/app-constants';
import { LocalKey } from '../core/storage/storage-keys';
import { sellItem } from '../sale/cart/cart-data.testing';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { openTestShop } from './open-shop.testing';
import { SellScreen } from './sell-screen';

const turnNetwork = (state: 'on' | 'off') => {
  // Change the property before sending the event, so that a listener that reads it sees the new
  // state.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(state === 'on');
  window.dispatchEvent(new Event(`${state}line`));
  // Runs the pending effects, including the one that switches the price mode.
  TestBed.tick();
};

beforeEach(async () => {
  await openTestShop('sell-screen', SellScreen);
});
// Otherwise, the faked `onLine` would carry over into the next test.
afterEach(() => vi.restoreAllMocks());

it('a new cart can use wholesale prices only online, but a cart that already has them keeps them if the network fails', async () => {
  turnNetwork('on');
  TestBed.inject(SellScreen);
  const cart = TestBed.inject(SaleCartService);
  await cart.setPriceMode(SellType.Wholesale);
  await cart.add(sellItem(1, 100, { wholeSalePrice: 80 }));

  turnNetwork('off');
  expect((await cart.snapshot()).lines).toMatchObject([{ price: 80 }]);
  // Once the cart is empty, the effect no longer returns early, so it switches to retail and
  // remembers that wholesale was wanted.
  cart.clear();
  TestBed.tick();
  expect((await cart.snapshot()).priceMode).toBe(SellType.Retail);
  turnNetwork('on');
  expect((await cart.snapshot()).priceMode).toBe(SellType.Wholesale);
});

it('keeps the salesman of the cart when the cashier returns to the sell page', () => {
  const cart = TestBed.inject(SaleCartService);
  cart.setSalesman({ id: 2, name: 'Omar' });
  TestBed.inject(SellScreen).enter();
  expect(cart.salesman()?.name).toBe('Omar');
  expect(localStorage.getItem(LocalKey.salesmanDetails)).toContain('Omar');
});

it('if the app starts without a network, loads the settings of the shop as soon as there is a network', () => {
  const server = TestBed.inject(HttpTestingController);
  // `match` also removes the requests that it finds, so each call counts only those sent since the
  // previous call.
  const requests = () => server.match(({ url }) => url.endsWith('/api/pos/settings')).length;
  turnNetwork('off');
  TestBed.inject(SellScreen).enter();
  expect(requests()).toBe(0);
  turnNetwork('on');
  expect(requests()).toBe(1);
  turnNetwork('off');
  // The first reconnection has already cleared `mustLoadSettings`, so this one sends nothing.
  turnNetwork('on');
  expect(requests()).toBe(0);
});
