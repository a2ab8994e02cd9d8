import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DiscountType, SellType } from '../../core/app-constants';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SessionEvents } from '../../core/session/session-events';
import { SignedInUser } from '../../core/session/signed-in-user';
import { SharedState } from '../../state/shared-state';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { HERE } from '../../products/variant-test-data';
import { LocalDatabase } from '../../offline/database/local-database';
import { providePlatform } from '../../platform/platform';
import { sellItem } from './cart-test-data';
import { CartMessageService } from './cart-message-service';
import { KeptCart } from './kept-cart';
import { SaleCartService } from './sale-cart-service';
import { expectInConsole } from '../../core/test-console';

/** The till as it starts, with whatever the last one left in the store. */
function start(): SaleCartService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideStore([SharedState]),
      provideTranslateService(),
      provideIonicAngular(),
      providePlatform(),
    ],
  });
  return TestBed.inject(SaleCartService);
}

/** After a crash: the local store is as it was before the change, which the database has. */
async function crashAfter(change: () => unknown): Promise<SaleCartService> {
  const onDisk = Object.entries(localStorage) as [string, string][];
  await change();
  await TestBed.inject(KeptCart).whenWritten();
  localStorage.clear();
  for (const [key, text] of onDisk) localStorage.setItem(key, text);
  const cart = start();
  await cart.recovered;
  return cart;
}

const tea = sellItem(1, 100, { wholeSalePrice: 80 });
const coffee = sellItem(2, 20);
const unitsOf = (cart: SaleCartService) => cart.lines().map(({ sku, quantity }) => `${quantity} × ${sku}`);

beforeEach(async () => {
  localStorage.clear();
  localStorage.setItem(LocalKey.userSchema, '"sale-cart"');
  localStorage.setItem(LocalKey.locationId, String(HERE));
  const categories = [{ id: 7, name: 'Drinks' }];
  await new CategoryStoreService().putMerchantCategories(await LocalDatabase.getDB(), categories);
});

afterEach(async () => {
  vi.useRealTimers();
  const { config } = await LocalDatabase.getDB();
  await TestBed.inject(SaleCartService).recovered;
  await TestBed.inject(KeptCart).whenWritten();
  // Whatever is still under way finds no merchant any more.
  localStorage.clear();
  await config.clear();
  await TestBed.inject(SecureStorageService).clearStorage();
});

it('loses no tap, and hands a payment everything that was tapped', async () => {
  const cart = start();
  for (let tap = 0; tap < 10; tap++) void cart.add(tap === 4 ? coffee : tea);
  expect(cart.isChanging()).toBe(true);

  const { lines, totals, saleId } = await cart.snapshot();
  expect(unitsOf(cart)).toEqual(['1 × 2', '9 × 1']);
  expect(lines).toBe(cart.lines());
  expect(totals).toMatchObject({ itemCount: 10, total: 1058 });
  expect((await cart.snapshot()).saleId).toBe(saleId);
  expect(cart.isChanging()).toBe(false);
});

it('comes back after a reload with its price list, discount, total and the id of the sale', async () => {
  const cart = start();
  await cart.setPriceMode(SellType.Wholesale);
  await cart.add(tea);
  await cart.setGeneralDiscount({ type: DiscountType.FIXED, amount: 8 });
  const before = await cart.snapshot();
  expect(before.totals.total).toBe(82.8);

  const reloaded = start();
  expect(reloaded.totals()).toEqual(before.totals);
  expect(await reloaded.snapshot()).toEqual(before);

  reloaded.clear();
  expect([reloaded.isEmpty(), reloaded.priceMode(), reloaded.generalDiscount().amount]).toEqual([
    true,
    SellType.Wholesale,
    0,
  ]);
  expect((await reloaded.snapshot()).saleId).not.toBe(before.saleId);
  expect(start().priceMode()).toBe(SellType.Retail);
});

it('comes back after a crash as it was at last, whatever the clock says', async () => {
  let cart = start();
  await cart.add(tea);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 86_400_000 });
  let before = await cart.snapshot();
  cart = await crashAfter(async () => {
    await cart.add(coffee);
    await cart.setGeneralDiscount({ type: DiscountType.FIXED, amount: 8 });
    cart.setCustomer({ id: 7, name: 'Huda' });
    before = await cart.snapshot();
  });
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);
  expect(await cart.snapshot()).toEqual(before);
  expect(cart.holds(before.saleId)).toBe(true);

  cart = await crashAfter(() => cart.clear());
  expect(cart.isEmpty()).toBe(true);

  // The till was closed before the database had the last change.
  await cart.add(tea);
  const { config } = await LocalDatabase.getDB();
  const older = await config.get('cart');
  await cart.add(coffee);
  await TestBed.inject(KeptCart).whenWritten();
  if (older) await config.put(older);
  cart = start();
  await cart.recovered;
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);
});

it('belongs to its user and register, which may be closed for a while', async () => {
  const signIn = (id: number) =>
    TestBed.inject(SignedInUser).keep({ id, email: `${id}@example.com` } as MerchantRecord);
  let cart = start();
  await signIn(3);
  localStorage.setItem(LocalKey.registerId, '6');
  await cart.add(tea);
  localStorage.removeItem(LocalKey.registerId);
  cart = await crashAfter(() => cart.add(coffee));
  localStorage.setItem(LocalKey.registerId, '6');
  cart.keepOwn();
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);

  localStorage.setItem(LocalKey.registerId, '5');
  cart.keepOwn();
  expect(cart.isEmpty()).toBe(true);

  await cart.add(tea);
  const tell = vi.spyOn(CartMessageService.prototype, 'tellUnreadable').mockResolvedValue();
  cart = await crashAfter(async () => {
    localStorage.setItem(LocalKey.registerId, '7');
    await cart.add(coffee);
  });
  expect([cart.isEmpty(), tell.mock.calls.length]).toEqual([true, 1]);
  tell.mockRestore();

  await cart.add(tea);
  cart = await crashAfter(() => signIn(4));
  expect(cart.isEmpty()).toBe(true);

  await cart.add(tea);
  cart = await crashAfter(() => {
    TestBed.inject(SessionEvents).signedOut.next();
    localStorage.clear();
  });
  expect(cart.isEmpty()).toBe(true);
});

it('brings fast scans into the database a few at a time, the last one too', async () => {
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const cart = start();
  const scans = Array.from({ length: 50 }, () => cart.add(tea));
  await Promise.all(scans);
  await TestBed.inject(KeptCart).whenWritten();
  expect(put.mock.calls.length).toBeLessThan(10);
  put.mockRestore();
  localStorage.removeItem(LocalKey.cartStamp);
  localStorage.removeItem(LocalKey.cartData);
  const restarted = start();
  await restarted.recovered;
  expect(unitsOf(restarted)).toEqual(['50 × 1']);
});

it('keeps a picked customer until something is sold, and the salesman until another register', async () => {
  const [buyer, salesman] = [
    { id: 7, name: 'Huda' },
    { id: 2, name: 'Omar' },
  ];
  start().setCustomer(buyer);
  const cart = start();
  cart.setSalesman(salesman);
  await cart.add(tea);
  cart.clear();
  await cart.add(tea);
  expect(await start().snapshot()).toMatchObject({ customer: buyer, salesman });

  const next = start();
  next.removeSold('another sale');
  expect(next.customer()).toEqual(buyer);
  next.removeSold(next.saleId());
  expect([next.isEmpty(), next.customer(), next.salesman()]).toEqual([true, null, salesman]);
  next.beginAnew();
  expect(start().salesman()).toBeNull();
});

it('says that a payment holds the cart only to who wants to change it', async () => {
  await start().add(tea);
  const cart = start();
  const told = vi.spyOn(TestBed.inject(CartMessageService), 'tellRefusal');
  // The restarted till takes over its settings, and looks into what became of a payment.
  TestBed.tick();
  cart.lock(cart.saleId());
  await cart.snapshot();
  expect(told).not.toHaveBeenCalled();

  await cart.add(coffee);
  expect(told).toHaveBeenCalledWith({ reason: 'paymentUnderWay' });
});

it('takes nothing in another tab while it is paid in this one', async () => {
  const cart = start();
  await cart.add(tea);
  cart.lockEverywhere(cart.saleId());
  const other = start();
  expect(await other.add(coffee)).toBe(false);
  other.unlock(other.saleId());
  expect(await start().add(coffee)).toBe(true);
});

it('takes what is scanned right after a start, once it is known what became of its payment', async () => {
  const cart = start();
  const recovery = Promise.withResolvers<undefined>();
  cart.lock(cart.saleId());
  cart.waitFor(recovery.promise);
  const isAdded = cart.add(coffee);
  await Promise.resolve();
  cart.unlock(cart.saleId());
  recovery.resolve(undefined);
  expect(await isAdded).toBe(true);
});

it('lets anybody take lines out once the back end has refused them, but for a price that was given', async () => {
  const cart = start();
  await cart.add(tea);
  await cart.setGeneralDiscount({ type: DiscountType.PERCENTAGE, amount: 50 });
  cart.noteRefusal(cart.saleId(), { isAboutPrice: true });
  expect(cart.isStuck()).toBe(false);

  cart.noteRefusal(cart.saleId(), {});
  const restarted = start();
  await restarted.add(coffee);
  expect(restarted.isStuck()).toBe(true);
  restarted.clear();
  expect(restarted.isStuck()).toBe(false);
});

it('drops what was tapped for a cart that is gone', async () => {
  const cart = start();
  await cart.add(coffee);
  const late = cart.add(tea);
  TestBed.inject(SessionEvents).signedOut.next();
  expect(await late).toBe(false);
  expect(cart.isEmpty()).toBe(true);
  expect(localStorage.getItem(LocalKey.cartData)).toBeNull();
});

it('empties a stored cart of which one line can’t be read, and says so', async () => {
  expectInConsole('The stored cart can’t be read.');
  const told = vi.spyOn(CartMessageService.prototype, 'tellUnreadable').mockResolvedValue();
  await start().add(tea);
  const readable = localStorage.getItem(LocalKey.cartData) ?? '';
  expect(start().isEmpty()).toBe(false);
  expect(told).not.toHaveBeenCalled();

  const lines = [
    readable.slice(1, -9),
    '{"id":1}',
    'null',
    readable.slice(1, -1).replace('"quantity":1', '"quantity":null'),
  ];
  for (const [index, line] of lines.entries()) {
    localStorage.setItem(LocalKey.cartData, `[${readable.slice(1, -1)},${line}]`);
    expect(start().isEmpty()).toBe(true);
    expect(localStorage.getItem(LocalKey.cartData)).toBeNull();
    expect(told).toHaveBeenCalledTimes(index + 1);
  }
});
