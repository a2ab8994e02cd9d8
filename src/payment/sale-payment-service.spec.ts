/*
 * Drives whole sales through a test till and checks that a payment survives lost answers, crashes,
 * restarts and late card approvals. Each test fills the cart, pays, and disturbs one step: the
 * request to the back end, the card terminal or the device's storage. It then looks at the open
 * payments, the cart's lock and the stored records. Many tests end by closing the register,
 * because its totals show whether a sale was counted once, twice or not at all. Charges are in
 * hundredths, so 3450 appears there as 34.5.
 */
import { TestBed } from '@angular/core/testing';
import { Dexie } from 'dexie';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { AlertService } from '../core/messages/alert-service';
import { MessageService } from '../core/messages/message-service';
import { SessionEvents } from '../core/session/session-events';
import { LocalKey } from '../core/storage/storage-keys';
import { PaymentDevice, type SurepayTransactionResult } from '../platform/device/payment-device';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SalePaymentService } from './sale-payment-service';
import { older, TestTill } from './till.testing';

/**
 * Tests compare request paths with this one, so that only the sale request hangs or fails while
 * other requests go through.
 */
const sellPath = `/api/pos/registers/${older.registerId}/sell`;
let till: TestTill;
beforeEach(async () => {
  till = await TestTill.open();
});
afterEach(() => till.close());

const service = () => TestBed.inject(SalePaymentService);
const cart = () => TestBed.inject(SaleCartService);
/**
 * Reads the database directly instead of asking the service, so it shows what a restart would
 * find. An empty array means that no payment is left to recover.
 */
const records = async () =>
  (await till.database.config.where('key').startsWith('payment/').toArray()).map(
    ({ value }) => value as object,
  );
/**
 * Both helpers look only at the first entry and return `undefined` if there is none.
 */
const payment = () => [...service().open().values()][0];
const matter = () => [...service().cashierTasks().values()][0];

it('the cart stays locked until the back end has confirmed the sale, even if the first response is lost', async () => {
  await till.add('1001');
  // Lose many answers, not only one. After a lost answer, the browser itself sends the request again on each of its
  // open connections, so the app could still get an answer.
  await till.device.callDevSwitch('lose-sale-answers', { next: 99 });
  await till.pay('surepay');
  await till.device.callDevSwitch('lose-sale-answers', { next: 0 });
  expect(payment()).toMatchObject({ activity: 'waiting', record: { state: 'sent' } });
  // `clear` returns `false` and leaves the cart alone while it is locked. Otherwise the cashier
  // could change a sale that the back end may already have stored.
  expect([cart().isLocked(), cart().clear()]).toEqual([true, false]);

  // Nobody taps Pay again here. The service has to settle the open payment by itself, and without
  // a second charge.
  await till.device.until(() => expect(service().open().size).toBe(0));
  expect([till.charged, cart().isEmpty(), await records()]).toEqual([[3450], true, []]);
  expect(await till.closeRegister()).toEqual({ sales: 1, Mada: 34.5 });
});

it.each(['while the sale was being sent', 'while the card terminal was busy'])(
  'completes a sale after a restart if the app crashed %s',
  async (moment) => {
    const onDisk = Object.entries(localStorage) as [string, string][];
    await till.add('1001');
    if (moment === 'while the sale was being sent') {
      let isSent = false;
      till.device.beforeRequest = (path) => {
        if (path !== sellPath) return undefined;
        isSent = true;
        // This promise never settles, so the request hangs as it would in a crash. For the same
        // reason, the test must not await `pay` below.
        return new Promise(() => undefined);
      };
      void till.pay('surepay');
      await till.device.until(() => expect(isSent).toBe(true));
      till.device.beforeRequest = () => undefined;
    } else {
      till.answers.push('never');
      void till.pay('surepay');
      await till.device.until(() => expect(till.charged).toHaveLength(1));
    }
    // Puts `localStorage` back to its state before the sale, as if the latest writes had been lost
    // in the crash. The recovery must manage with what the database holds.
    localStorage.clear();
    for (const [key, text] of onDisk) localStorage.setItem(key, text);
    await till.restart();
    if (moment === 'while the card terminal was busy') {
      expect(cart().isLocked()).toBe(true);
      // After the restart, the app can't know whether the terminal charged the card, so it asks
      // the cashier. The answer `true` means that the card was charged, and the sale is then
      // completed without a new charge.
      expect(matter()).toEqual({ type: 'asked', amount: 3450 });
      await service().answer(cart().saleId(), true);
    }
    await till.device.until(() => expect(service().open().size).toBe(0));
    expect(till.charged).toEqual([3450]);
    expect(await till.closeRegister()).toEqual({ sales: 1, Mada: 34.5 });
  },
);

it('if a payment device fails for an unknown reason, asks the cashier whether the card was charged', async () => {
  expectInConsole('submitTransaction');
  await till.add('1001');
  till.answers.push('error');
  await till.pay('surepay');
  expect([matter(), cart().isLocked()]).toEqual([{ type: 'asked', amount: 3450 }, true]);
});

/**
 * Pays by card, and stops waiting for the card terminal before it answers. The returned function lets the terminal
 * approve the charge.
 */
async function payWithSlowTerminal(): Promise<() => void> {
  await till.add('1001');
  // The test holds the terminal's answer in this promise and decides when it arrives. The mock
  // applies to one call only.
  const late = Promise.withResolvers<SurepayTransactionResult>();
  vi.spyOn(TestBed.inject(PaymentDevice), 'submitTransaction').mockReturnValueOnce(late.promise);
  const paid = till.pay('surepay');
  // The charge must have started before the cashier stops waiting, or there would be nothing to
  // stop.
  await till.device.until(() => expect(payment()?.activity).toBe('charging'));
  service().stopWaitingForTerminal(cart().saleId());
  await paid;
  return () => late.resolve({ status: true, result: '{"TX_RSLT":"0"}' });
}

it('completes the sale if the card terminal approves the charge after the cashier has stopped waiting', async () => {
  const approve = await payWithSlowTerminal();
  expect(matter()).toEqual({ type: 'asked', amount: 3450 });

  approve();
  await till.device.until(() => expect(service().open().size).toBe(0));
  expect(await till.closeRegister()).toEqual({ sales: 1, Mada: 34.5 });
});

it('if the card terminal approves a charge after the customer has paid in cash, asks the cashier to give the money back, again after a restart', async () => {
  // The first reminder stays unanswered, because this promise never settles. The spy is on the
  // prototype so that it also catches a service instance created by a restart.
  const ask = vi.spyOn(AlertService.prototype, 'ask').mockReturnValue(new Promise(() => undefined));
  const approve = await payWithSlowTerminal();
  await service().answer(cart().saleId(), false);
  await till.payInCash();

  approve();
  await till.device.until(() => expect(ask).toHaveBeenCalledOnce());
  // Simulate a second tab. It must not show the same reminder, because the cashier could give the money back twice.
  await TestBed.runInInjectionContext(() => new SalePaymentService()).recover();
  // From now on the cashier confirms the reminder. The first restart shows it again and its record
  // is deleted, so the second restart stays silent. That makes two calls in total.
  ask.mockResolvedValue(undefined);
  await till.restart();
  await till.device.until(async () => expect(await records()).toEqual([]));
  await till.restart();
  expect(ask).toHaveBeenCalledTimes(2);
  ask.mockRestore();
  expect(await till.closeRegister()).toEqual({ sales: 1, Cash: 34.5 });
});

it('asks the cashier to give the money back if the cashier has answered “No” for two charges, and the terminal then approves the first', async () => {
  const ask = vi.spyOn(TestBed.inject(AlertService), 'ask').mockResolvedValue(undefined);
  // The first charge must not be forgotten when a second one starts for the same sale. Its late
  // approval still has to lead to a reminder.
  const approveFirst = await payWithSlowTerminal();
  await service().answer(cart().saleId(), false);
  await payWithSlowTerminal();
  await service().answer(cart().saleId(), false);
  await till.payInCash();

  approveFirst();
  await till.device.until(() => expect(ask).toHaveBeenCalledOnce());
});

it('if the back end refuses a sale paid by card, the cashier can correct the cart and use the same payment, or refund it', async () => {
  await till.add('1001');
  // The stock drops to zero only after the product is in the cart, so it is the back end that
  // refuses the sale.
  await till.device.callDevSwitch('product', { sku: '1001', quantity: 0 });
  await till.pay('surepay');
  expect(payment()?.record).toMatchObject({
    state: 'refused',
    message: expect.stringContaining('Out of stock') as string,
  });
  expect(cart().isLocked()).toBe(false);

  await till.device.callDevSwitch('product', { sku: '1001', quantity: 5 });
  await till.add('2014');
  await till.pay('surepay');
  // The corrected cart costs 5450. The 3450 from the refused attempt still counts, so the card is
  // charged only the remaining 2000.
  expect(till.charged).toEqual([3450, 2000]);
  expect(cart().isEmpty()).toBe(true);

  await till.add('1001');
  await till.device.callDevSwitch('product', { sku: '1001', quantity: 0 });
  await till.pay('surepay');
  // Clearing the cart gives up the refused sale, but its card payment remains. It becomes a task
  // for the cashier that has to survive a restart.
  cart().clear();
  expect(matter()).toEqual({ type: 'giveBack', amount: 3450 });
  await till.restart();
  // The defaults keep the destructuring from throwing if there is no task, so the test fails at
  // the expectation instead.
  const [[id = '', open] = []] = service().cashierTasks();
  expect(open).toEqual({ type: 'giveBack', amount: 3450 });
  await service().confirmGivenBack(id);
  expect([service().open().size, await records()]).toEqual([0, []]);
  expect(await till.closeRegister()).toEqual({ sales: 1, Mada: 54.5 });
});

it('if the cashier stops waiting for the back end, the sale is cancelled unless the card was already charged', async () => {
  await till.add('1001');
  till.device.beforeRequest = (path) => {
    if (path === sellPath) throw new Error('The network is gone.');
  };
  await till.pay('softpos');
  // With `softpos`, the card hasn't been charged yet when the sale request fails. Cancelling
  // therefore leaves no record, and the cart keeps its products for another try.
  expect([payment()?.activity, cart().isLocked(), till.charged]).toEqual(['waiting', true, []]);
  await service().stopWaitingForAnswer(cart().saleId());
  expect([cart().isLocked(), cart().isEmpty(), await records()]).toEqual([false, false, []]);

  await till.pay('surepay');
  expect(payment()?.activity).toBe('waiting');
  await service().stopWaitingForAnswer(cart().saleId());
  // With `surepay`, the card was charged before the request failed, so the sale can't be
  // cancelled. The cart is emptied for the next customer while the payment stays open in the
  // background.
  expect([till.charged, cart().isEmpty(), cart().isLocked()]).toEqual([[3450], true, false]);

  await till.add('2014');
  till.device.beforeRequest = () => undefined;
  await till.pay();
  await till.device.until(() => expect(service().open().size).toBe(0));
  // Both sales count once the network is back: 20 in cash and the earlier 34.5 by card.
  expect(await till.closeRegister()).toEqual({ sales: 2, Cash: 20, Mada: 34.5 });
});

it('charges the card only once per sale, and only after the payment is stored on the device', async () => {
  expectInConsole(
    'set cartData: QuotaExceededError',
    'set cartDetails: QuotaExceededError',
    'QuotaExceededError',
    'The latest cart changes are not in the database.',
  );
  // First `localStorage` is full, then the database. In both cases `pay` has to reject before the
  // terminal is asked, because a charge without a stored payment would be lost in a crash.
  const noRoom = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('The local store is full.', 'QuotaExceededError');
  });
  await till.add('1001');
  await expect(till.pay('surepay')).rejects.toThrow('no room');
  noRoom.mockRestore();
  cart().clear();

  await till.add('1001');
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full.', 'QuotaExceededError');
  });
  await expect(till.pay('surepay')).rejects.toThrow('full');
  full.mockRestore();
  expect(till.charged).toEqual([]);

  // Simulates a double tap on Pay. `allSettled` is used because it doesn't matter here whether one
  // of the calls rejects.
  await Promise.allSettled([till.pay('surepay'), till.pay('surepay')]);
  expect(till.charged).toEqual([3450]);
  expect((await till.closeRegister()).sales).toBe(1);
});

it('completes a sale even if the device’s database has not yet stored the cart when the customer pays', async () => {
  expectInConsole('The latest cart changes are not in the database.');
  const late = Promise.withResolvers<string>();
  const put = vi.spyOn(till.database.config, 'put');
  // Writes through `put` stay pending until `late` is resolved, which happens only after the
  // customer has paid.
  put.mockReturnValue(Dexie.Promise.resolve(late.promise));
  await till.add('1001');
  await till.payInCash();
  put.mockRestore();
  late.resolve('cart');
  expect((await till.closeRegister()).sales).toBe(1);
});

it('after a restart, tells the cashier that the last sale was completed, unless the next sale has already begun', async () => {
  await till.add('1001');
  await till.payInCash();
  // The spy is set after the payment, so it counts only messages shown from the restart on. The
  // count has to stay at one through all the later steps.
  const said = vi.spyOn(MessageService.prototype, 'sold');
  await till.restart();
  expect(said).toHaveBeenCalledOnce();
  TestBed.inject(SessionEvents).signedOut.next();
  await service().recover();
  expect(said).toHaveBeenCalledOnce();
  // After a sign-out, a restart must not repeat the message that the last sale was completed. To simulate the sign-out,
  // remove the selected register from the device.
  localStorage.removeItem(LocalKey.registerId);
  await till.restart();
  expect(said).toHaveBeenCalledOnce();
  localStorage.setItem(LocalKey.registerId, String(older.registerId));
  // A product in the cart means that the next sale has begun, so this restart must not mention the
  // previous one.
  await till.add('1001');
  await till.restart();
  expect(said).toHaveBeenCalledOnce();
  said.mockRestore();
});
