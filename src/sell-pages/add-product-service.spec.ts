import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import { eventually } from '../core/timing/eventually.testing';
import { productVariant, stockRow } from '../products/variant-data.testing';
import type { ProductVariant } from '../products/variant-types';
import { PendingProducts } from '../sale/cart/adding/pending-products';
import type { ChosenItem } from '../sale/cart/adding/sell-item';
import { QuotationUnderWay } from '../sale/cart/quotation-under-way';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { AddProductService } from './add-product-service';
import { openTestShop } from './open-shop.testing';
import { SaleDialogs } from './sale-dialogs';

let adding: AddProductService;
let cart: SaleCartService;
let pendingProducts: PendingProducts;
let beeps: number;
const sold = () => cart.lines().map(({ name, quantity }) => `${quantity} × ${name}`);
const missed = () =>
  pendingProducts
    .missedProducts()
    .map(({ quantity, name, reason }) => `${quantity} × ${name}${reason ? `: ${reason}` : ''}`);
/** How many milliseconds the clock is ahead, to test what happens later without waiting. */
let clockAhead: number;

beforeEach(async () => {
  await openTestShop('add-product', AddProductService);
  adding = TestBed.inject(AddProductService);
  cart = TestBed.inject(SaleCartService);
  pendingProducts = TestBed.inject(PendingProducts);
  beeps = 0;
  clockAhead = 0;
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + clockAhead);
  vi.spyOn(HTMLAudioElement.prototype, 'play').mockImplementation(() => {
    beeps++;
    return Promise.resolve();
  });
});
afterEach(() => vi.restoreAllMocks());

const tea = productVariant(1, { name: 'Tea' });
const model = (isSellable = false) => productVariant(2, { name: 'Model', isSellable });

it('counts the pieces that couldn’t be added to the cart, until each of them is in the cart after all', async () => {
  expect(await Promise.all([tea, model(), tea, model()].map((picked) => adding.add(picked)))).toEqual([
    true,
    false,
    true,
    false,
  ]);
  expect([sold(), missed(), beeps]).toEqual([['2 × Tea'], ['2 × Model: not for sale'], 2]);
  // A product that the cart refused earlier doesn't block the payment. `whenAllAdded` only waits for products that are
  // still being added.
  expect(await pendingProducts.whenAllAdded()).toBe(true);
  await adding.add(model(true));
  expect(missed()).toEqual(['1 × Model: not for sale']);
  await adding.add(model(true), 3);
  expect(missed()).toEqual([]);

  // The app must report a refused unit, even if another unit of the same product is in the cart. In this test, the
  // cashier scans a product twice, and the product only becomes available for sale between the two scans. So the cart
  // refuses the first unit, `model()`, and accepts the second, `model(true)`.
  await Promise.all([adding.add(model()), adding.add(model(true))]);
  expect(missed()).toEqual(['1 × Model: not for sale']);
  pendingProducts.forgetMissed();

  await adding.add(model(), 0.25);
  await adding.add(model(), 0.4);
  expect(missed()).toEqual(['0.65 × Model: not for sale']);
});

it('keeps a missed product for the next cart, unless the cashier could read its name for three seconds', async () => {
  await adding.add(model());
  clockAhead += 3_000;
  // During a payment, the cashier may already scan a product for the next customer.
  cart.lock(cart.saleId());
  await adding.add(tea);
  expect(missed()).toEqual(['1 × Tea: payment still under way', '1 × Model: not for sale']);
  cart.removeSold(cart.saleId());
  expect(missed()).toEqual(['1 × Tea: payment still under way']);
  clockAhead += 3_000;
  // The cashier hasn't had the time to read that a second unit is missing.
  pendingProducts.reportMissed({ name: 'Tea' });
  cart.clear();
  expect(missed()).toEqual(['2 × Tea']);
  clockAhead += 3_000;
  cart.clear();
  expect(missed()).toEqual([]);

  // A dialog hides the list. So the list must keep a product that was scanned while the dialog was open, even if the
  // sale has ended in the meantime.
  const dialog = document.body.appendChild(document.createElement('div'));
  const report = (moment: string) => {
    dialog.dispatchEvent(new CustomEvent(`ionModal${moment}`, { bubbles: true }));
    TestBed.tick();
  };
  report('WillPresent');
  pendingProducts.reportMissed({ name: '6280' });
  clockAhead += 3_000;
  cart.removeSold(cart.saleId());
  report('WillDismiss');
  expect(missed()).toEqual(['1 × 6280']);
  clockAhead += 3_000;
  cart.clear();
  expect(missed()).toEqual([]);
  dialog.remove();

  // The cashier can't see the list until a quotation has loaded either.
  const loaded = Promise.withResolvers<boolean>();
  const isOver = TestBed.inject(QuotationUnderWay).track(loaded.promise);
  pendingProducts.reportMissed({ name: '6281' });
  pendingProducts.reportMissed({ name: '6282' });
  const again = pendingProducts.start('6282', () => loaded.promise);
  TestBed.tick();
  clockAhead += 3_000;
  cart.clear();
  loaded.resolve(true);
  await Promise.all([isOver, again]);
  expect(missed()).toEqual(['1 × 6281']);
});

it('if two units are scanned but only one is in stock, adds one and reports the other to the cashier', async () => {
  const yoghurt = productVariant(3, {
    name: 'Yoghurt',
    trackType: TrackType.BATCH,
    ProductVariantToStockLocations: [stockRow({ VariantToTracks: [{ trackNo: 'Y', quantity: 1 }] })],
  });
  expect(await Promise.all([adding.add(yoghurt), adding.add({ ...yoghurt })])).toEqual([true, false]);
  await pendingProducts.whenAllAdded();
  expect([sold(), missed(), beeps]).toEqual([['1 × Yoghurt'], ['1 × Yoghurt: not enough in stock'], 1]);
});

it('if the cart refuses one of several chosen packs, reports only this pack to the cashier', async () => {
  const pack = (id: number, isSellable = true): ChosenItem => ({
    variant: productVariant(id, { name: `Pack ${id}`, type: VariantType.Package, isSellable }),
    quantity: 1,
    extras: [],
    name: `Pack ${id}`,
  });
  const choosePacks = vi.spyOn(TestBed.inject(SaleDialogs), 'choosePacks');
  choosePacks.mockResolvedValueOnce([pack(6), pack(12, false), pack(24)]).mockResolvedValueOnce([]);
  const product = { id: 4, name: 'Cola', type: ProductType.SIMPLE, ProductVariants: [tea] };
  expect(await adding.addPacks(product)).toBe(false);
  expect(cart.lines()).toHaveLength(2);
  expect(missed()).toEqual(['1 × Cola-Pack 12: not for sale']);
  expect(await adding.addPacks(product)).toBe(false);
  expect(beeps).toBe(1);
});

it('if several added products need a serial number, asks the cashier for one number after the other', async () => {
  const phone = (serial: string): ProductVariant =>
    productVariant(9, {
      name: 'Phone',
      trackType: TrackType.SERIAL,
      Product: { id: 9, name: 'Phone', type: ProductType.SIMPLE },
      ProductVariantToStockLocations: [stockRow({ VariantToTracks: [{ trackNo: serial, quantity: 1 }] })],
    });
  const answers: ((chosen: ChosenItem | undefined) => void)[] = [];
  const heldThen: string[][] = [];
  vi.spyOn(TestBed.inject(SaleDialogs), 'chooseSerials').mockImplementation(() => {
    heldThen.push(sold());
    return new Promise((resolve) => answers.push(resolve));
  });
  const answer = async (chosen?: ProductVariant) => {
    const next = await eventually(() => answers.shift() ?? expect.fail('Nothing is asked.'));
    next(chosen && { variant: chosen, quantity: 1, extras: [] });
  };

  const tile = phone('A');
  const scans = [phone('A'), phone('B'), tile, tile, phone('C'), phone('D')].map((one) => adding.add(one));
  expect(await adding.add(tea)).toBe(true);
  const isComplete = pendingProducts.whenAllAdded();
  await answer(phone('A'));
  await answer(phone('B'));
  await answer();
  await eventually(() => expect(heldThen).toHaveLength(4));
  // Each value is the number of phones in the cart when one of the four serial number dialogs opened. The number
  // doesn't increase after the third dialog, because the cashier closed it without choosing a serial number.
  const phonesThen = heldThen.map((lines) => lines.find((line) => line.endsWith('Phone')));
  expect(phonesThen).toEqual([undefined, '1 × Phone', '2 × Phone', '2 × Phone']);
  expect(missed()).toEqual([]);

  cart.clear();
  await answer(phone('C'));
  expect(await Promise.all(scans)).toEqual([true, true, false, false, false, false]);
  expect(missed()).toEqual(['2 × Phone']);
  expect([sold(), beeps]).toEqual([[], 2]);
  expect(await isComplete).toBe(false);

  // When the cashier has chosen the serial number of a phone, another tap on the tile adds a second phone, even if the
  // first one isn't in the cart yet.
  const arrived = Promise.withResolvers<boolean>();
  cart.waitFor(arrived.promise);
  const first = adding.add(tile);
  await answer(phone('E'));
  const second = adding.add(tile);
  arrived.resolve(true);
  await answer(phone('F'));
  expect([await first, await second, sold()]).toEqual([true, true, ['2 × Phone']]);
});
