import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { SalePaymentService } from './sale-payment-service';
import { newer, older, TestTill } from './test-till';
import { expectInConsole } from '../core/test-console';

let till: TestTill;
afterEach(() => till.close());

const service = () => TestBed.inject(SalePaymentService);
const cart = () => TestBed.inject(SaleCartService);
const records = () => till.database.config.where('key').startsWith('payment/').toArray();
const payment = () => [...service().open().values()][0];
const matter = () => [...service().matters().values()][0];

describe.each([
  { family: 'older', seller: older, price: 34.5 },
  { family: 'newer', seller: newer, price: 37.95 },
])('a card at the phone’s terminal, on the $family back end', ({ seller, price }) => {
  beforeEach(async () => {
    till = await TestTill.open(seller);
    await till.add('1001');
  });

  it('makes a sale only when it is approved: the cart can be paid in cash after all', async () => {
    expectInConsole('purchase');
    till.answers.push(false, false);
    await till.pay('softpos');
    const attempt = payment()?.record;
    expect(attempt).toMatchObject({ state: 'stored', message: expect.stringContaining('failed') as string });
    expect([cart().isLocked(), cart().isEmpty(), matter()]).toEqual([false, false, undefined]);
    // The same tap again asks for the same sale.
    if (attempt) await service().pay(attempt.request, attempt);
    expect(payment()?.record.request.id).toBe(attempt?.request.id);

    await till.pay();
    const halalas = Math.round(price * 100);
    expect([till.charged, cart().isEmpty(), await records()]).toEqual([[halalas, halalas], true, []]);
    expect(till.receipts).toHaveLength(1);
    expect(await till.books()).toEqual({ sales: 1, Cash: price });
  });

  it.each([false, true])('asks after a restart what became of it; approved: %s', async (isApproved) => {
    till.answers.push('never');
    void till.pay('softpos');
    await till.device.until(() => expect(till.charged).toHaveLength(1));
    const reference = payment()?.record.request.id;
    await till.restart();
    expect([matter()?.type, cart().isLocked(), cart().isEmpty()]).toEqual(['asked', true, false]);
    if (isApproved) await till.device.dev('charge', { reference });
    await service().answer(cart().saleId(), isApproved);
    expect([cart().isLocked(), cart().isEmpty()]).toEqual([false, isApproved]);

    if (!isApproved) {
      await till.restart();
      expect([service().open().size, await records()]).toEqual([0, []]);
      await till.pay();
    }
    expect(await till.books()).toEqual({ sales: 1, [isApproved ? 'Velmo Pay' : 'Cash']: price });
  });
});
