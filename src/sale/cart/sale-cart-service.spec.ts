/*
 * Runs the cart service against the browser's local storage and the merchant's database, with a
 * test backend in place of HTTP. Each call of `start` stands for a new run of the app, and
 * `crashAfter` makes the two stores disagree, as after a crash. Both stores outlive a run, so the
 * setup and cleanup around each test fill and empty them. A started cart can be read at once from
 * local storage, but tests that depend on the database must first await `recovered`, or
 * `snapshot`, which queues behind it.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore, Store } from '@ngxs/store';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DiscountType, SellType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import type { MerchantRecord } from '../../core/session/merchant-record';
import { SessionEvents } from '../../core/session/session-events';
import { SignedInUser } from '../../core/session/signed-in-user';
import { SecureStorageService } from '../../core/storage/secure-storage-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { eventually } from '../../core/timing/eventually.testing';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { LocalDatabase } from '../../offline/database/local-database';
import { providePlatform } from '../../platform/platform';
import { HERE } from '../../products/variant-data.testing';
import type { Register } from '../../registers/register-types';
import { SharedState } from '../../state/shared-state';
import { UpdateRegister } from '../../state/shared-state-actions';
import { sellItem } from './cart-data.testing';
import { CartMessageService } from './cart-message-service';
import { CartStorage } from './cart-storage';
import { SaleCartService } from './sale-cart-service';

/** Simulates a restart of the app: the storage still has the data from the previous run. */
function start(): SaleCartService {
  // The reset discards the previous run's services, so the next cart can only know what was
  // stored. From here on, `TestBed.inject` returns services of the new run.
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
  // The constructor restores the local copy synchronously, so callers can check the cart without
  // waiting. Recovery from the database is still running when this returns.
  return TestBed.inject(SaleCartService);
}

/** Simulates a crash: the database has the change, but the local storage is as it was before the change. */
async function crashAfter(change: () => unknown): Promise<SaleCartService> {
  // Copies the entries before the change, because the cart saves to local storage as part of every
  // change.
  const onDisk = Object.entries(localStorage) as [string, string][];
  await change();
  // This has to happen before `start`, which replaces `CartStorage`. The change would otherwise
  // possibly not be in the database yet, and there would be nothing to recover.
  await TestBed.inject(CartStorage).whenWritten();
  // Writing the old entries back isn't enough: keys that the change added would survive the
  // simulated crash.
  localStorage.clear();
  for (const [key, text] of onDisk) localStorage.setItem(key, text);
  const cart = start();
  // Until this settles, the cart may still show the older content from local storage.
  await cart.recovered;
  return cart;
}

const tea = sellItem(1, 100, { wholeSalePrice: 80 });
const coffee = sellItem(2, 20);
/**
 * Lists the newest line first, as the cart does. '1 × 2' means one unit of the product with SKU 2,
 * which is the coffee.
 */
const unitsOf = (cart: SaleCartService) => cart.lines().map(({ sku, quantity }) => `${quantity} × ${sku}`);

// The schema key has to be set before the database is opened, because local storage holds the name
// of the merchant's database.
beforeEach(async () => {
  localStorage.clear();
  localStorage.setItem(LocalKey.userSchema, '"sale-cart"');
  localStorage.setItem(LocalKey.locationId, String(HERE));
  const categories = [{ id: 7, name: 'Drinks' }];
  await new CategoryStoreService().putMerchantCategories(await LocalDatabase.getDB(), categories);
});

afterEach(async () => {
  // One test replaces `Date`. Restoring it here also works if that test fails halfway.
  vi.useRealTimers();
  // Gets the table while local storage still has the database's name. It is cleared further down,
  // when that name is gone.
  const { config } = await LocalDatabase.getDB();
  // Waits for recovery and then for pending writes. A late write could otherwise put this test's
  // cart into the next test's database.
  await TestBed.inject(SaleCartService).recovered;
  await TestBed.inject(CartStorage).whenWritten();
  // Clear the local storage first, because it contains the name of the merchant's database. Without this name,
  // background work that is still running can't write to the database any more.
  localStorage.clear();
  await config.clear();
  await TestBed.inject(SecureStorageService).clearStorage();
});

it('a payment waits until the cart contains all products that the cashier has already tapped', async () => {
  const cart = start();
  // The taps aren't awaited, so they queue up. The fifth one is a coffee, and the other nine are
  // teas.
  for (let tap = 0; tap < 10; tap++) void cart.add(tap === 4 ? coffee : tea);
  expect(cart.isChanging()).toBe(true);

  const { lines, totals, saleId } = await cart.snapshot();
  // The later teas raise the quantity of the existing tea line without moving it, so the coffee
  // stays on top as the newest line.
  expect(unitsOf(cart)).toEqual(['1 × 2', '9 × 1']);
  expect(lines).toBe(cart.lines());
  // Nine teas and one coffee cost 9 × 100 + 20 = 920. With 15 % tax on top, the total is 920 + 138
  // = 1058.
  expect(totals).toMatchObject({ itemCount: 10, total: 1058 });
  expect((await cart.snapshot()).saleId).toBe(saleId);
  expect(cart.isChanging()).toBe(false);
});

it('after a reload, the cart still has its wholesale prices, discount, total and sale ID', async () => {
  const cart = start();
  await cart.setPriceMode(SellType.Wholesale);
  await cart.add(tea);
  await cart.setGeneralDiscount({ type: DiscountType.FIXED, amount: 8 });
  const before = await cart.snapshot();
  // The wholesale price counts, not the retail price: 80 − 8 = 72, and with 15 % tax 82.8.
  expect(before.totals.total).toBe(82.8);

  const reloaded = start();
  // Read without waiting, so these totals come from local storage. The snapshot below also waits
  // for the recovery, which must not change anything.
  expect(reloaded.totals()).toEqual(before.totals);
  expect(await reloaded.snapshot()).toEqual(before);

  // `clear` keeps the price mode but builds the rest from an empty cart, so the discount is gone
  // and the sale ID is new. After a restart, the empty cart has retail prices again.
  reloaded.clear();
  expect([reloaded.isEmpty(), reloaded.priceMode(), reloaded.generalDiscount().amount]).toEqual([
    true,
    SellType.Wholesale,
    0,
  ]);
  expect((await reloaded.snapshot()).saleId).not.toBe(before.saleId);
  expect(start().priceMode()).toBe(SellType.Retail);
});

it('after a crash, restores the newest version of the cart, even if the device’s clock was set back', async () => {
  let cart = start();
  await cart.add(tea);
  // Sets the clock back by one day (86,400,000 ms), so the changes below seem older than the tea.
  // Only `Date` is faked, because the database and the queue still need working timers.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 86_400_000 });
  let before = await cart.snapshot();
  // After this crash, local storage has only the tea. The coffee, the discount and the customer
  // exist only in the database.
  cart = await crashAfter(async () => {
    await cart.add(coffee);
    await cart.setGeneralDiscount({ type: DiscountType.FIXED, amount: 8 });
    cart.setCustomer({ id: 7, name: 'Huda' });
    before = await cart.snapshot();
  });
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);
  expect(await cart.snapshot()).toEqual(before);
  expect(cart.holds(before.saleId)).toBe(true);

  // Here the older local copy is the fuller one. The empty cart must still win, or products that
  // were already removed would come back.
  cart = await crashAfter(() => cart.clear());
  expect(cart.isEmpty()).toBe(true);

  // Simulate an app that was closed before the last change reached the database. The cart in the local storage is then
  // newer than the one in the database, and the app must restore the newer one.
  await cart.add(tea);
  const { config } = await LocalDatabase.getDB();
  // Keeps the database record from before the coffee. It is put back after the write has finished,
  // so that only local storage knows about the coffee.
  const older = await config.get('cart');
  await cart.add(coffee);
  await TestBed.inject(CartStorage).whenWritten();
  if (older) await config.put(older);
  cart = start();
  await cart.recovered;
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);
});

it('empties the cart if a different user signs in or a different register is opened', async () => {
  const signIn = (id: number) =>
    TestBed.inject(SignedInUser).store({ id, email: `${id}@example.com` } as MerchantRecord);
  let cart = start();
  await signIn(3);
  localStorage.setItem(LocalKey.registerId, '6');
  await cart.add(tea);
  // The coffee is added while no register ID is stored. That alone must not make the cart foreign:
  // once register 6 is known again, both products are still there.
  localStorage.removeItem(LocalKey.registerId);
  cart = await crashAfter(() => cart.add(coffee));
  localStorage.setItem(LocalKey.registerId, '6');
  cart.emptyIfForeign();
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);

  localStorage.setItem(LocalKey.registerId, '5');
  cart.emptyIfForeign();
  expect(cart.isEmpty()).toBe(true);

  await cart.add(tea);
  // Spies on the prototype, because each `start` creates a new message service that a spy on one
  // instance would miss.
  const tell = vi.spyOn(CartMessageService.prototype, 'tellUnreadable').mockResolvedValue();
  // After the crash, local storage names register 5 again, while the database has a cart that was
  // last changed under register 7.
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
  // The sign-out empties the cart before local storage is cleared. `crashAfter` then puts the old
  // entries with the tea back, and the tea must not reappear.
  cart = await crashAfter(() => {
    TestBed.inject(SessionEvents).signedOut.next();
    localStorage.clear();
  });
  expect(cart.isEmpty()).toBe(true);
});

it('empties the cart when a new shift begins, even if the user and the register haven’t changed', async () => {
  // Each `start` creates a new store, so a test has to announce the shift again in every run.
  const learn = (shiftId: number) =>
    TestBed.inject(Store).dispatch(new UpdateRegister({ id: 6, shiftId } as Register));
  const tell = vi.spyOn(CartMessageService.prototype, 'tellNewShift').mockResolvedValue();
  localStorage.setItem(LocalKey.registerId, '6');
  let cart = start();
  learn(1);
  await cart.add(tea);
  cart.setCustomer({ id: 7, name: 'Huda' });
  cart = start();
  learn(1);
  await cart.add(coffee);
  cart = await crashAfter(() => cart.add(coffee));
  cart.emptyIfForeign();
  expect(unitsOf(cart)).toEqual(['2 × 2', '1 × 1']);

  learn(2);
  // `emptyAfterShiftEnd` first awaits `recovered`, so this direct call empties the cart before it.
  // It then finds a cart of the current shift and stops, which is why no message is expected
  // below.
  cart.emptyIfForeign();
  expect([cart.isEmpty(), cart.customer()]).toEqual([true, null]);
  await cart.add(tea);
  expect(unitsOf(start())).toEqual(['1 × 1']);
  expect(tell).not.toHaveBeenCalled();

  cart = start();
  await cart.recovered;
  learn(3);
  // Nothing calls `emptyIfForeign` this time. The cart reacts to the store by itself, but
  // asynchronously, so the check has to be repeated until it holds.
  await eventually(() => expect(cart.isEmpty()).toBe(true));
  expect(tell).toHaveBeenCalledOnce();

  // The app must empty the cart if the shift ended while the app was closed. In this test, the app learns of the new
  // shift before it has restored the cart.
  await cart.add(tea);
  cart = start();
  learn(4);
  await cart.recovered;
  // The count rises by only one, from 1 to 2. `recover` empties the cart and tells the cashier,
  // and `emptyAfterShiftEnd`, which waits for it, then finds nothing left to do.
  expect([cart.isEmpty(), tell.mock.calls.length]).toEqual([true, 2]);

  // Another tab still knows only the earlier shift when it changes the new shift's cart, and learns of the new shift
  // later. The cart must keep its products.
  await cart.add(tea);
  cart = start();
  learn(3);
  await cart.add(coffee);
  learn(4);
  await cart.snapshot();
  expect(unitsOf(cart)).toEqual(['1 × 2', '1 × 1']);
  expect(tell).toHaveBeenCalledTimes(2);
  tell.mockRestore();
});

it('shows no message about the previous user’s cart after another user has signed in', async () => {
  const tell = vi.spyOn(CartMessageService.prototype, 'tellUnreadable').mockResolvedValue();
  const signIn = (id: number) =>
    TestBed.inject(SignedInUser).store({ id, email: `${id}@example.com` } as MerchantRecord);
  let cart = start();
  await signIn(3);
  await cart.add(tea);
  await TestBed.inject(CartStorage).whenWritten();
  // Without these entries, the first user's cart exists only in the database, so only the recovery
  // could bring it back or report it.
  for (const key of [LocalKey.cartData, LocalKey.cartDetails, LocalKey.cartStamp]) {
    localStorage.removeItem(key);
  }
  await signIn(5);
  cart = start();
  await cart.recovered;
  expect([cart.isEmpty(), tell.mock.calls.length]).toEqual([true, 0]);
  tell.mockRestore();
});

it('saves 50 quickly scanned products in fewer than 10 database writes, without losing any of them', async () => {
  // The spy still calls the real `put`, and it counts writes to every table, not just those of the
  // cart.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const cart = start();
  const scans = Array.from({ length: 50 }, () => cart.add(tea));
  await Promise.all(scans);
  await TestBed.inject(CartStorage).whenWritten();
  expect(put.mock.calls.length).toBeLessThan(10);
  put.mockRestore();
  // Removes the local lines, so the restarted cart has to come from the database. The 50 units
  // prove that the last combined write contained every scan.
  localStorage.removeItem(LocalKey.cartStamp);
  localStorage.removeItem(LocalKey.cartData);
  const restarted = start();
  await restarted.recovered;
  expect(unitsOf(restarted)).toEqual(['50 × 1']);
});

it('the next sale keeps the salesman of the last sale, but not its customer', async () => {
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
  // An ID of another sale changes nothing. With the cart's own ID, the customer is deselected and
  // the salesman stays, whereas `startEmptyCart` drops both.
  next.removeSold('another sale');
  expect(next.customer()).toEqual(buyer);
  next.removeSold(next.saleId());
  expect([next.isEmpty(), next.customer(), next.salesman()]).toEqual([true, null, salesman]);
  next.startEmptyCart();
  expect(start().salesman()).toBeNull();
});

it('if the cart is locked, the cashier gets a message about it only after trying to change the cart', async () => {
  await start().add(tea);
  const cart = start();
  const told = vi.spyOn(TestBed.inject(CartMessageService), 'tellRefusal');
  // When the app starts, it recalculates the cart. If a payment was interrupted, the cart is still locked and refuses
  // the recalculation. The cashier must not get a message about this.
  TestBed.tick();
  cart.lock(cart.saleId());
  await cart.snapshot();
  expect(told).not.toHaveBeenCalled();

  await cart.add(coffee);
  expect(told).toHaveBeenCalledWith({ reason: 'paymentUnderWay' });
});

it('other tabs can’t add products to the cart while one tab takes the payment', async () => {
  const cart = start();
  await cart.add(tea);
  // `lock` alone is kept in memory. `lockEverywhere` also saves `isBeingPaid` with the cart, and
  // this is how the second instance learns of the payment.
  cart.lockEverywhere(cart.saleId());
  const other = start();
  expect(await other.add(coffee)).toBe(false);
  other.unlock(other.saleId());
  expect(await start().add(coffee)).toBe(true);
});

it('if a product is scanned while the app checks an interrupted payment, it is added to the cart afterwards', async () => {
  const cart = start();
  const recovery = Promise.withResolvers<undefined>();
  cart.lock(cart.saleId());
  cart.waitFor(recovery.promise);
  // The change waits behind `recovery` and checks the lock only when its turn comes. By then the
  // cart is unlocked, so the product isn't refused.
  const isAdded = cart.add(coffee);
  await Promise.resolve();
  cart.unlock(cart.saleId());
  recovery.resolve(undefined);
  expect(await isAdded).toBe(true);
});

it('after the back end refuses a sale, any cashier can delete cart lines, so that the sale can be corrected', async () => {
  const cart = start();
  await cart.add(tea);
  await cart.setGeneralDiscount({ type: DiscountType.PERCENTAGE, amount: 50 });
  // Ignored, because the cashier can remove the discount instead. The 50 % on the whole cart
  // counts here because it also shows in the `discountPercentage` of the lines.
  cart.markAsRefused(cart.saleId(), { isAboutPrice: true });
  expect(cart.isUnsellable()).toBe(false);

  cart.markAsRefused(cart.saleId(), {});
  const restarted = start();
  // The mark is stored with the cart, so it survives the restart, and adding a product doesn't
  // remove it. Only a new cart starts without it.
  await restarted.add(coffee);
  expect(restarted.isUnsellable()).toBe(true);
  restarted.clear();
  expect(restarted.isUnsellable()).toBe(false);
});

it('a product that was tapped right before the sign-out isn’t added to the next cart', async () => {
  const cart = start();
  await cart.add(coffee);
  // Still queued when the sign-out starts a new cart. The change remembers the number of the cart
  // it was requested for, finds a different one and returns `false`.
  const late = cart.add(tea);
  TestBed.inject(SessionEvents).signedOut.next();
  expect(await late).toBe(false);
  expect(cart.isEmpty()).toBe(true);
  expect(localStorage.getItem(LocalKey.cartData)).toBeNull();
});

it('tells the cashier when a stored cart had to be emptied because one of its lines can’t be read', async () => {
  expectInConsole('The stored cart could not be read.');
  const told = vi.spyOn(CartMessageService.prototype, 'tellUnreadable').mockResolvedValue();
  await start().add(tea);
  const readable = localStorage.getItem(LocalKey.cartData) ?? '';
  expect(start().isEmpty()).toBe(false);
  expect(told).not.toHaveBeenCalled();

  // Four kinds of damage: JSON that is cut off, an object without most of its fields, `null`
  // instead of a line, and a complete line whose quantity is `null`.
  const lines = [
    readable.slice(1, -9),
    '{"id":1}',
    'null',
    readable.slice(1, -1).replace('"quantity":1', '"quantity":null'),
  ];
  for (const [index, line] of lines.entries()) {
    // A readable line comes first each time, yet the whole cart is emptied. The cashier is told,
    // instead of unknowingly selling only some of the products.
    localStorage.setItem(LocalKey.cartData, `[${readable.slice(1, -1)},${line}]`);
    expect(start().isEmpty()).toBe(true);
    expect(localStorage.getItem(LocalKey.cartData)).toBeNull();
    expect(told).toHaveBeenCalledTimes(index + 1);
  }
});
