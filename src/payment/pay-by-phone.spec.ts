/*
 * Runs card payments on the cashier's phone through the payment and cart services of a test till,
 * once for each of two API families. Each test decides how the terminal behaves, pays, and then
 * checks the open payment, the cashier's task and the cart. Most tests end by closing the
 * register, whose totals show whether a sale was lost or counted twice.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expectInConsole } from '../core/console.testing';
import { AlertService } from '../core/messages/alert-service';
import { SoftPos } from '../platform/device/soft-pos';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SalePaymentService } from './sale-payment-service';
import { newer, older, TestTill } from './till.testing';

let till: TestTill;
afterEach(() => till.close());

/**
 * These helpers are functions because `till` and its services don't exist until `beforeEach` has
 * run.
 */
const service = () => TestBed.inject(SalePaymentService);
const cart = () => TestBed.inject(SaleCartService);
const records = () => till.database.config.where('key').startsWith('payment/').toArray();
const payment = () => [...service().open().values()][0];
const matter = () => [...service().cashierTasks().values()][0];

describe.each([
  { family: 'older', seller: older, price: 34.5 },
  { family: 'newer', seller: newer, price: 37.95 },
])('a payment with the phone’s own card terminal ($family API)', ({ seller, price }) => {
  beforeEach(async () => {
    till = await TestTill.open(seller);
    await till.add('1001');
  });

  it('the customer can pay in cash after the card terminal in the cashier’s phone has declined the card', async () => {
    expectInConsole('purchase');
    // One refusal for the first tap on Pay and one for the repeated tap.
    till.answers.push(false, false);
    await till.pay('softpos');
    const attempt = payment()?.record;
    expect(attempt).toMatchObject({ state: 'stored', message: expect.stringContaining('failed') as string });
    expect([cart().isLocked(), cart().isEmpty(), matter()]).toEqual([false, false, undefined]);
    // Another tap on Pay uses the same sale ID, so that the back end doesn't store a second sale.
    if (attempt) await service().pay(attempt.request, attempt);
    expect(payment()?.record.request.id).toBe(attempt?.request.id);

    await till.pay();
    const halalas = Math.round(price * 100);
    // The terminal was asked twice for the same amount, for example 3450 halalas for 34.5 riyals.
    // Cash adds no third entry, and no stored payment remains.
    expect([till.charged, cart().isEmpty(), await records()]).toEqual([[halalas, halalas], true, []]);
    expect(till.receipts).toHaveLength(1);
    expect(await till.closeRegister()).toEqual({ sales: 1, Cash: price });
  });

  it('if the card terminal fails without a result, asks the cashier whether the card was charged', async () => {
    expectInConsole('purchase');
    till.answers.push('error');
    await till.pay('softpos');
    // Unlike a refusal, an error leaves open whether money has moved, so the cart stays locked
    // until the cashier answers.
    expect([matter()?.type, cart().isLocked()]).toEqual(['asked', true]);
  });

  it.each([
    { moment: 'after the customer has paid in cash', isOpen: false },
    { moment: 'while the back end has not yet confirmed a cash payment', isOpen: true },
  ])('tells the cashier to return the sale if the card is charged late, $moment', async ({ isOpen }) => {
    const ask = vi.spyOn(TestBed.inject(AlertService), 'ask').mockResolvedValue(undefined);
    // Holds back the terminal's result until the test resolves it, after the cash payment.
    const late = Promise.withResolvers<{ paymentStatus: number }>();
    vi.spyOn(TestBed.inject(SoftPos), 'purchase').mockReturnValueOnce(late.promise);
    const paid = till.pay('softpos');
    await till.device.until(() => expect(payment()?.activity).toBe('charging'));
    // Read the ID now, because this payment is no longer open once the cashier has paid in another
    // way.
    const reference = payment()?.record.request.id;
    service().stopWaitingForTerminal(cart().saleId());
    await paid;
    await service().answer(cart().saleId(), false);
    // In the `isOpen` case, only the requests that submit a sale fail, so the cash payment stays
    // open.
    till.device.beforeRequest = (path) => {
      if (isOpen && path.endsWith('/sell')) throw new Error('The network is gone.');
    };
    await till.payInCash();
    expect(service().open().size).toBe(isOpen ? 1 : 0);

    await till.device.callDevSwitch('charge', { reference });
    late.resolve({ paymentStatus: 1 });
    till.device.beforeRequest = () => undefined;
    await till.device.until(() => expect(ask).toHaveBeenCalledOnce());
    expect(ask.mock.lastCall?.[0].message).toContain('Return this sale');
    await till.device.until(() => expect(service().open().size).toBe(0));
    // Two sales are expected: the one paid in cash and the extra one from the late charge.
    expect(await till.closeRegister()).toEqual({ sales: 2, Cash: price, 'Velmo Pay': price });
  });

  it.each([false, true])(
    'asks the cashier whether the card was charged if the app restarts before the terminal answers (cashier’s answer: %s)',
    async (isApproved) => {
      till.answers.push('never');
      // Not awaited, because the terminal never answers and the test would hang here.
      void till.pay('softpos');
      await till.device.until(() => expect(till.charged).toHaveLength(1));
      const reference = payment()?.record.request.id;
      await till.restart();
      expect([matter()?.type, cart().isLocked(), cart().isEmpty()]).toEqual(['asked', true, false]);
      if (isApproved) await till.device.callDevSwitch('charge', { reference });
      await service().answer(cart().saleId(), isApproved);
      expect([cart().isLocked(), cart().isEmpty()]).toEqual([false, isApproved]);

      if (!isApproved) {
        // A second restart shows that the answer "no" was kept: the payment doesn't come back, and
        // the cart can be paid in cash.
        await till.restart();
        expect([service().open().size, await records()]).toEqual([0, []]);
        await till.pay();
      }
      expect(await till.closeRegister()).toEqual({ sales: 1, [isApproved ? 'Velmo Pay' : 'Cash']: price });
    },
  );
});
