import { Injector, runInInjectionContext, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { PaymentMethodType } from '../../core/app-constants';
import { AlertService } from '../../core/messages/alert-service';
import { MessageService } from '../../core/messages/message-service';
import { PaymentUnderWay } from '../../core/session/payment-under-way';
import { PaymentDialog } from '../../payment/page/payment-dialog';
import { type CardPurchase, findCardPurchases } from '../../payment/record/card-purchases';
import type { Terminal } from '../../payment/record/payment-record';
import { newer, older, TestTill } from '../../payment/till.testing';
import { SoftPos } from '../../platform/device/soft-pos';
import { RegisterService } from '../../registers/register-service';
import { DebitPaymentService } from '../debit/debit-payment-service';
import { buildDebitRequest, debitAmountOf, type SaleToPayOff } from '../debit/debit-request';
import { InvoiceHttpService } from '../invoice-http-service';
import { fromOlderRow } from '../listed-invoice';
import { isNewer } from '../reborn-invoice';
import { returnableProducts } from '../returns/lines/build-return-lines';
import { ReturnPaymentService } from '../returns/payment/return-payment-service';
import { buildReturnRequest } from '../returns/payment/return-request';
import { refundOf } from '../returns/refund/refund';
import { saleOf } from '../returns/refund/sale-facts';
import { SoldInvoiceService } from '../returns/sold-invoice-service';

const softPos = { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS };

const byPhone = (riyals: number) => ({ terminal: 'softpos', share: Math.round(riyals * 100) }) as const;

let till: TestTill;
afterEach(() => till.close());

const http = () => TestBed.inject(InvoiceHttpService);
const debits = () => TestBed.inject(DebitPaymentService);
const returns = () => TestBed.inject(ReturnPaymentService);
const findRegister = () =>
  firstValueFrom(TestBed.inject(RegisterService).getRegister(localStorage.getItem('registerId') ?? ''));

async function findInvoices() {
  const { result } = await firstValueFrom(http().getQueryInvoicesList({ sellType: 'SELL', limit: 200 }));
  return result.map(fromOlderRow);
}

/**
 * Simulates a network failure for the next request whose path matches `path`. The returned function gives the number of
 * requests with a matching path, including the failed request.
 */
function loseNext(path: RegExp): () => number {
  let sent = 0;
  till.device.beforeRequest = (asked) => {
    if (path.test(asked) && sent++ === 0) throw new Error('The network is gone.');
  };
  return () => sent;
}

interface TakenBack {
  readonly cardShare?: number;
  readonly purchases?: readonly CardPurchase[];
  readonly terminal?: Terminal;
}

/**
 * Simulates the return of one unit of the first product in the sale. `cardShare` is the amount in SAR that is refunded
 * to the card. By default, this is the full refund. Resolves to the full refund in halalas (1 SAR = 100 halalas).
 */
async function returnProduct(
  id: number,
  { cardShare, purchases, terminal = 'softpos' }: TakenBack = {},
): Promise<number> {
  const sold = await TestBed.inject(SoldInvoiceService).find(id);
  const [line] = returnableProducts(sold).lines;
  const units = [{ lineId: line?.id ?? 0, quantity: 1, promotionQuantity: 0, tracks: [] }];
  const due = refundOf(sold, units).total;
  const register = await findRegister();
  const request = buildReturnRequest(sold, {
    units,
    groupIds: new Set(),
    allocations: [{ PaymentMethod: softPos, amount: cardShare ?? due }],
    register,
    sellRegister: register,
    userId: 1,
    cartId: crypto.randomUUID(),
  });
  const refundedSale = { userId: 1, number: String(saleOf(sold).invoiceNumber), purchases };
  await returns().pay(
    String(id),
    { ...request, total: due, refundedSale },
    { ...byPhone(cardShare ?? due), terminal },
  );
  return Math.round(due * 100);
}

describe.each([
  { family: 'older', seller: older },
  { family: 'newer', seller: newer },
])('with the $family API, no customer is charged or refunded twice', ({ seller }) => {
  async function findSale(id: number): Promise<SaleToPayOff> {
    if (!seller.isPosReborn) return firstValueFrom(http().getPosInvoiceById(id));
    return (await firstValueFrom(http().getSellAndReturnInvoicesByInvoiceId(id))).data;
  }

  it('a customer who pays off a debt by card is charged only once, even if the first request to the back end fails', async () => {
    till = await TestTill.open(seller);
    const debtor = (await findInvoices()).find(({ debt }) => debt > 20);
    if (!debtor) throw new Error('No invoice in the demo shop has a debt of more than 20 SAR.');
    const { id, debt, number } = debtor;
    const register = await findRegister();
    const receive = async (
      amount: number,
      card: Parameters<DebitPaymentService['pay']>[2] = byPhone(amount),
    ) => {
      const request = buildDebitRequest(
        await findSale(id),
        { amount, method: softPos, register },
        crypto.randomUUID(),
      );
      await debits().pay(String(id), request, card);
    };

    const sent = loseNext(/receive-debit/);
    await receive(12.5);
    await till.device.until(() => expect(debits().open().size).toBe(0));
    expect([till.charged, sent()]).toEqual([[1250], 2]);
    expect(debitAmountOf(await findSale(id))).toBeCloseTo(debt - 12.5, 2);
    expect(await findCardPurchases(number)).toMatchObject([{ refundable: 1250 }]);

    // The customer has already paid 12.5 SAR of `debt`. So a card payment of the whole `debt` is more than the customer
    // still owes. In a shop, this can happen if another device has received a payment in the meantime. The back end
    // refuses the payment, so the cashier has to give the money back.
    await receive(debt);
    expect(debits().cashierTasks().get(String(id))).toEqual({
      type: 'giveBack',
      amount: Math.round(debt * 100),
    });
    await debits().confirmGivenBack(String(id));
    expect(debits().open().size).toBe(0);
    expect(debitAmountOf(await findSale(id))).toBeCloseTo(debt - 12.5, 2);

    await receive(2, { terminal: 'surepay', share: 200 });
    expect(till.charged.at(-1)).toBe(200);
    expect(debitAmountOf(await findSale(id))).toBeCloseTo(debt - 14.5, 2);
  });

  it('if a return fails after part of the money was refunded, the next attempt refunds only the rest', async () => {
    till = await TestTill.open(seller);
    const id = await findReturnable();
    const give = (cardShare?: number) => returnProduct(id, { cardShare });
    const countReturns = async () => {
      const sold = await TestBed.inject(SoldInvoiceService).find(id);
      return (isNewer(sold) ? sold.returnInvoices : sold.returns).length;
    };

    // Refund only 1 SAR to the card. This is less than the price of the product, so the back end refuses the return.
    // The next attempt must subtract this 1 SAR, because the customer already has it.
    await give(1);
    expect(returns().open().get(String(id))?.record.state).toBe('refused');
    await till.restart();
    await returns().recover();
    const sent = loseNext(/(registers\/\d+|pos)\/return$/);
    const due = await give();
    await till.device.until(() => expect(returns().open().size).toBe(0));
    expect([till.charged, sent(), await countReturns()]).toEqual([[100, due - 100], 2, 1]);

    await give(due / 100 + 5);
    await give();
    expect(returns().cashierTasks().get(String(id))).toEqual({ type: 'giveBack', amount: 500 });
    await returns().confirmGivenBack(String(id));
    expect([returns().open().size, await countReturns()]).toEqual([0, 2]);
    const unprinted = await till.database.config.where('key').startsWith('paper/').count();
    // With the older API, the receipts for both returns are waiting to be printed. The newer API doesn't send the data
    // for receipts.
    expect(unprinted).toBe(seller.isPosReborn ? 0 : 2);
  });
});

it('tells the cashier if the back end refuses a return after the cashier has closed the dialog', async () => {
  till = await TestTill.open(older);
  const errorList = vi.spyOn(TestBed.inject(MessageService), 'errorList').mockResolvedValue(() => undefined);
  const id = await findReturnable();
  loseNext(/return$/);
  await returnProduct(id, { cardShare: 0 });
  await till.closeRegister();
  await till.device.until(() => expect(returns().open().get(String(id))?.record.state).toBe('refused'));
  expect(errorList).toHaveBeenCalledOnce();
});

it('if the back end refuses a debt payment late, reminds the cashier of the customer’s cash until the cashier confirms this', async () => {
  till = await TestTill.open(older);
  const ask = vi.spyOn(AlertService.prototype, 'ask').mockReturnValue(new Promise(() => undefined));
  const debtor = (await findInvoices()).find(({ debt }) => debt > 0);
  if (!debtor) throw new Error('No invoice in the demo shop has a debt.');
  const { id, debt } = debtor;
  const sale = await firstValueFrom(http().getPosInvoiceById(id));
  const cash = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const paid = { amount: debt + 1, method: cash, register: await findRegister() };
  // The customer pays twice for the same sale. Each payment needs its own reminder.
  for (const count of [1, 2]) {
    loseNext(/receive-debit/);
    await debits().pay(String(id), buildDebitRequest(sale, paid, crypto.randomUUID()), { share: 0 });
    await till.device.until(() => expect(ask).toHaveBeenCalledTimes(count));
  }

  ask.mockResolvedValue(undefined);
  await till.restart();
  await debits().recover();
  const records = till.database.config.where('key').startsWith('payment/');
  await till.device.until(async () => expect(await records.count()).toBe(0));
  expect(ask).toHaveBeenCalledTimes(4);
  ask.mockRestore();
});

it('a refund that is higher than the first of two card payments is split between both payments', async () => {
  till = await TestTill.open(older);
  const id = await findReturnable();
  const sold = await TestBed.inject(SoldInvoiceService).find(id);
  const refund = vi.spyOn(TestBed.inject(SoftPos), 'refund');
  const refunds = () =>
    refund.mock.calls.map(([{ amount, transactionReferenceRetrievalNumber: of }]) => [of, amount]);

  // The terminal approves the first refund and declines the second one. The next attempt must repeat only the declined
  // refund.
  till.answers.push(true, false);
  const purchases = [
    { reference: 'debt', refundable: 300 },
    { reference: 'sale', refundable: 99_999 },
  ];
  const due = await returnProduct(id, { purchases });
  expect(returns().open().get(String(id))?.record.charges).toHaveLength(1);
  await returnProduct(id, { purchases });
  expect(refunds()).toEqual([
    ['debt', 300],
    ['sale', due - 300],
    ['sale', due - 300],
  ]);
  expect(await findCardPurchases(String(saleOf(sold).invoiceNumber))).toEqual([
    { reference: 'debt', refundable: -300 },
    { reference: 'sale', refundable: 300 - due },
  ]);
});

it('if the cashier has to refund the money by hand, the return isn’t finished until the cashier confirms it', async () => {
  till = await TestTill.open(older);
  const id = await findReturnable();
  const overlay = { setLeaveGuard: () => undefined, beBusyWhile: () => undefined };
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: OverlayRef, useValue: overlay }],
  });
  const dialog = runInInjectionContext(
    injector,
    () => new PaymentDialog(returns(), signal(String(id)), () => Promise.resolve()),
  );
  let isPageFree = false;
  const settle = async (work: Promise<unknown>) => {
    TestBed.tick();
    void TestBed.inject(PaymentUnderWay)
      .whenOver()
      .then(() => (isPageFree = true));
    await work;
    TestBed.tick();
    await Promise.resolve();
  };
  let due = 0;
  await settle(dialog.pay(async () => void (due = await returnProduct(id, { terminal: 'surepay' }))));
  expect([isPageFree, dialog.task()]).toEqual([false, { type: 'refundByHand', amount: due }]);
  await settle(dialog.confirmGivenBack());
  expect([isPageFree, till.charged]).toEqual([true, []]);
});

/**
 * Finds a sale that the tests can use for returns. It is fully paid, nothing was returned yet, and the customer bought
 * at least three units of the first product. This product has no serial numbers or batches, because the tests don't
 * choose any.
 */
async function findReturnable(): Promise<number> {
  for (const { id, debt } of await findInvoices()) {
    const sold = await TestBed.inject(SoldInvoiceService).find(id);
    const [line] = returnableProducts(sold).lines;
    const earlier = isNewer(sold) ? sold.returnInvoices : sold.returns;
    const isLoose = line?.tracks.length === 0 && line.maxToReturn >= 3;
    if (debt === 0 && earlier.length === 0 && isLoose) return id;
  }
  throw new Error('No invoice in the demo shop fits this return.');
}
