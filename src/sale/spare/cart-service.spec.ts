/*
 * Tests CartService against the real calculation library. Each test starts with an empty retail
 * cart and reads the result through the service's signals, or through `getCart` where the identity
 * of the cart object matters.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { noChecks } from '../../calc/pos-core/cart/new-cart';
import { HERE, offlineVariant } from '../../products/variant-data.testing';
import { CartService } from './cart-service';

const shirt = offlineVariant(1);
const extra = (id: number) => ({
  extraId: id,
  productVariantId: 2,
  stockLocationId: HERE,
  price: 1,
  extra: { id, name: `Extra ${id}`, rate: 1 },
});
const burger = offlineVariant(2, { variantExtraLocations: [extra(7), extra(8)] });
/**
 * Gives extra 7 the quantity 2 and extra 8 the quantity 3, so that mixed-up extras would show.
 */
const extras = [7, 8].map((id, position) => ({ findBy: { id }, quantity: position + 2 }));

let cart: CartService;
/**
 * Each line becomes its SKU, its quantity and then the quantities of its extras.
 */
const lines = () =>
  cart
    .lineItemsChange()
    .map((line) => [line.sku, line.quantity, ...line.extras.map(({ quantity }) => quantity)]);

beforeEach(() => {
  cart = TestBed.inject(CartService);
  cart.newCart('Retail', 'Exclusive', [], 'kg', noChecks);
});

it('units of the same variant share a cart line, but a variant with extras always gets a new line', () => {
  cart.addLineItem(shirt);
  cart.addLineItem(shirt);
  cart.addLineItem(burger);
  cart.addLineItemWithExtras(burger, 1, extras);
  // The newest line is on top. The burger added without chosen extras still lists both, with
  // quantity 0.
  expect(lines()).toEqual([
    ['2', 1, 2, 3],
    ['2', 1, 0, 0],
    ['1', 2],
  ]);
});

it('leaves the cart unchanged if a variant or one of its extras can’t be added', () => {
  cart.addLineItem(shirt);
  const before = cart.getCart();
  const unknown = { findBy: { id: 9 }, quantity: 1 };
  // The known extras are applied first and the third one throws, before the service stores the new
  // cart.
  expect(() => cart.addLineItemWithExtras(burger, 1, [...extras, unknown])).toThrow();
  expect(() => cart.addLineItem({ ...shirt, productVariantToStockLocations: [] })).toThrow('no stock record');
  // `toBe` demands the same object, so even an equal copy would fail.
  expect(cart.getCart()).toBe(before);
});

it('starts a new cart without the customer, the salesman and the lines of the previous cart', () => {
  cart.addLineItem(shirt);
  cart.updateSalesman({ id: 3, name: 'Omar' });
  cart.updateCustomer({ id: 4, name: 'Huda' });
  cart.resetCart();
  expect([lines(), cart.amountSummaryChange().total]).toEqual([[], 0]);
  expect([cart.salesmanChange(), cart.customerChange()]).toEqual([undefined, undefined]);
});
