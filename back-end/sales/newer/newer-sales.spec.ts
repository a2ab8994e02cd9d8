/*
 * Sends sales over HTTP to a test back end and checks the answers, the stock, the invoice counters
 * and the shift report. One back end and one client serve all tests, and the demo data is reset
 * before each test, so numbers and stock don't carry over. `sale` builds the request body from a
 * demo cart, then `sell` sends it as a single sale or `upload` sends a list of sales made offline.
 * The effects are read back through further requests.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startTestBackEnd, type TestClient } from '../../client.testing';
import { demoState } from '../../demo-merchant';
import { isFields, listOf } from '../../http/fields';
import type { Merchant } from '../../state';
import { demoCart, type DemoCartLine } from '../demo-cart';

let manager: TestClient;
let shop: Merchant | undefined;
beforeAll(async () => {
  manager = await startTestBackEnd('manager.new@example.com');
  shop = demoState(manager.backEnd.address).merchants.get('demo');
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

/**
 * Never reset between tests, so each call of `sale` gets a new cart ID. The back end recognises a
 * retry by this ID, so a test that wants a retry must send the same body again instead of calling
 * `sale` twice.
 */
let count = 0;

/**
 * Creates a request for a sale on register "Olaya 2". `paid` is the amount that the customer pays in cash, by default
 * the whole price.
 */
function sale(lines: readonly DemoCartLine[], paid?: number, more: object = {}, invoiceDiscount = 0) {
  // `shop` is only set in `beforeAll`, so `sale` can't be called while the tests are still being
  // defined.
  if (!shop) throw new Error('The demo shop is missing.');
  const cart = demoCart(shop, 2, lines, { id: `cart-${++count}`, invoiceDiscount });
  // An explicit 0 is kept, because `??` only replaces a missing value. The request then has an
  // empty list of payments.
  const amount = paid ?? Math.round(cart.amountSummary.total * 100) / 100;
  const cash = { paymentMethodId: 1, paymentMethodName: 'Cash', paymentMethodType: 'Cash', type: 'Cash' };
  // `more` is spread last, so it can replace any field above it, such as the register or the empty
  // customer.
  return {
    registerId: 9,
    shiftId: 9,
    stockLocationId: 2,
    customer: '',
    salesman: null,
    payments: amount === 0 ? [] : [{ ...cash, amount, status: 'Approved' }],
    paymentDueDate: '2024-03-05T09:00:00.000Z',
    templateSettings: { printLayout: 'Thermal', orderNumberEnabled: true },
    cart,
    ...more,
  };
}
const sell = (body: object) => manager.send('POST', '/api/vostane/pos/sell', body);
const upload = async (...sales: object[]) =>
  (await manager.send('POST', '/api/vostane/invoices/sync', sales)).body;
const lastNumber = async () =>
  Number((await manager.send('GET', '/api/pos/invoices/lastInvoiceNumber/Sell')).body);
const closeRegister = () => manager.ask('PUT', '/api/pos/registers/9/close', { closingLogs: [] });

async function stockOf(sku: string): Promise<unknown> {
  const { body } = await manager.send('GET', `/api/pos/locations/2/scanner/${sku}`);
  const [row] = isFields(body) ? listOf(body.ProductVariantToStockLocations) : [];
  return isFields(row) ? row.quantity : undefined;
}

it('a sale that is sent several times is stored only once and always gets the same receipt', async () => {
  const before = await lastNumber();
  // A promotion takes 10 % off, so the customer pays 68.31 SAR instead of 2 × 37.95 SAR.
  const body = sale([{ sku: '1001', quantity: 2 }]);
  const first = await sell(body);
  expect(first).toMatchObject({
    status: 200,
    body: {
      data: {
        invoiceSnapshot: {
          invoiceNumber: expect.stringMatching(new RegExp(`^S20\\d{6}-${before + 1}$`)) as string,
          username: 'Omar',
          merchantLocation: { name: 'Riyadh Main', registerName: 'Olaya 2' },
          payments: [{ id: 1, methodId: 1, paymentAmount: 68.31 }],
          summary: { totalDebitAmount: 0, totalItems: 1 },
          lineItems: [{ sku: '1001', quantity: 2, promotion: { id: 1 }, taxRate: 0.15 }],
        },
      },
    },
  });
  // Compares the whole answer, so a retry must also repeat the invoice number and the time of the
  // first sale.
  expect(await sell(body)).toEqual(first);

  // The back end also has an older API. A request to this API with the same sale ID returns the stored sale and doesn't
  // store a second one.
  const older = { transactionReferenceId: body.cart.id, products: [], taxation: 'Inclusive' };
  // Without tax, 2 × 33 = 66 SAR. The promotion takes off 6.60, which leaves 59.40. With 15 % tax
  // (8.91), the total is 68.31 SAR.
  expect((await manager.send('POST', '/api/pos/registers/9/sell', older)).body).toMatchObject({
    totalTaxInclusive: 68.31,
    totalTax: 8.91,
    totalPromotionsAmount: 6.6,
    VariantToInvoices: [{ sku: '1001', quantity: 2, costExclusive: 33, totalInclusive: 68.31 }],
  });
  // The same sale has now been sent three times. The stock, the number of transactions and the
  // cash in the report show that it was counted once.
  expect(await stockOf('1001')).toBe(38);
  const report = await closeRegister();
  expect(report).toMatchObject({ numberOfTransactions: 1, totalSales: { amount: 59.4 }, totalTax: 8.91 });
  expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 568.31, counted: 0 });
});

it('in the report of a shift, the sales and the tax add up to the amount that customers paid', async () => {
  await sell(
    sale([
      { sku: '2009', quantity: 1 },
      { sku: '2014', quantity: 1 },
      { sku: '03001', quantity: 1.25 },
    ]),
  );
  // The customer paid 99.69 SAR, including 13 SAR tax. Without tax, the products cost 86.6848 SAR. The report has to
  // show 86.69 SAR, so that this amount and the tax add up to 99.69 SAR.
  expect(await closeRegister()).toMatchObject({ totalSales: { amount: 86.69 }, totalTax: 13 });
});

it('a sale lowers the stock of all its products, including extras and the contents of packs and sets', async () => {
  // The quantity of an extra applies to one unit of its line, so 1 extra on 2 units takes 2 cans.
  // The pack of phones has the quantity 1, but needs a serial number for each of the two phones
  // inside.
  const lines: DemoCartLine[] = [
    { sku: '4006', quantity: 2 },
    { sku: '7003', quantity: 1 },
    { sku: '6001', quantity: 2, extras: [{ id: 3, quantity: 1 }] },
    { sku: '5002', quantity: 1, serials: ['PH-2001', 'PH-2002'] },
    { sku: '5101', quantity: 7 },
  ];
  const answer = await sell(sale(lines, undefined, {}, 0.1));
  expect(answer.status).toBe(200);
  // The first number is the stock of cola: 100 cans, minus 12 sold in packs, 6 in the party set and 2 as extras.
  expect(await Promise.all(['4001', '6401', '5001', '5101'].map(stockOf))).toEqual([80, 39, 2, 3]);
  // This sale contains the same two phones again. The back end refuses it, because their serial numbers have already
  // been sold.
  expect(await sell(sale(lines.slice(3, 4)))).toEqual({
    status: 400,
    body: { message: "serials [PH-2001,PH-2002] are not associated with sku '5002'." },
  });
});

// The last column contains functions because this table is evaluated before `beforeAll` has set
// `shop`.
it.each<[string, number, string, () => object]>([
  [
    'a sale on a closed register',
    400,
    'register is not opened',
    () => sale([{ sku: '12', quantity: 1 }], undefined, { registerId: 10 }),
  ],
  ['a sale without products', 400, 'products can not be empty.', () => sale([])],
  [
    'a partly paid sale without a customer',
    400,
    'you require to pay the invoice total.',
    () => sale([{ sku: '12', quantity: 1 }], 0.1),
  ],
  [
    'a set if there aren’t enough of the products inside',
    409,
    "product 'Mug' with sku: '2014' doesn't have enough quantity.",
    () =>
      sale([
        { sku: '7001', quantity: 20 },
        { sku: '2014', quantity: 11 },
      ]),
  ],
  [
    'a gift card that is sold out',
    409,
    "product 'Gift card 100' with sku: '8002' doesn't have enough quantity.",
    () => sale([{ sku: '8002', quantity: 1 }]),
  ],
])('refuses an invalid sale and stores nothing: %s', async (_, status, message, body) => {
  const before = await lastNumber();
  expect(await sell(body())).toEqual({ status, body: { message } });
  // A refused sale must not use up an invoice number either.
  expect(await lastNumber()).toBe(before);
});

it("stores the unpaid part of a sale as the customer's debt", async () => {
  // The price is 66 SAR and the customer pays 16, so 50 SAR remain as debt. This needs a customer;
  // without one, a partly paid sale is refused.
  const body = sale([{ sku: '2009', quantity: 1 }], 16, { customer: { id: 4 } });
  expect((await sell(body)).body).toMatchObject({
    data: { invoiceSnapshot: { customer: { id: 4 }, summary: { total: 66, totalDebitAmount: 50 } } },
  });
  expect(await closeRegister()).toMatchObject({ postPayments: 50 });
});

it('stores an offline sale under the invoice number that was printed on its receipt', async () => {
  const offline = (number: string, lines: readonly DemoCartLine[]) => {
    const body = sale(lines);
    return {
      ...body,
      completionDate: '2024-03-05T09:00:00.000Z',
      offlineData: { invoiceNumber: number, offlineFirst: false },
      payments: body.payments.map((payment) => ({ ...payment, paymentNumber: 'PayS20240305-2-9-9041' })),
    };
  };
  const numbers = { shiftId: 9, invoiceNumbers: ['S20240305-5E812A-9016', 'S20240305-5E812A-9017'] };
  // The device reports the numbers it has used before it uploads the sales themselves. This raises
  // the counter to 9017, so that new sales don't get one of these numbers.
  await manager.ask('POST', '/api/vostane/invoices/numbers/sync', numbers);
  expect(await lastNumber()).toBe(9017);

  const soldOut = offline('S20240305-5E812A-9016', [{ sku: '2002', quantity: 1 }]);
  // Has the same invoice number as `soldOut` but another cart ID, so it is a different sale and
  // not a retry.
  const sameNumber = offline('S20240305-5E812A-9016', [{ sku: '12', quantity: 1 }]);
  const answerLost = offline('S20240305-5E812A-9017', [{ sku: '12', quantity: 1 }]);
  // The back end stores the next sale, but its answer doesn't arrive. The device can't know that
  // the sale was stored, so it uploads it again later.
  await manager.ask('POST', '/api/dev/lose-sale-answers', { next: 1 });
  await expect(sell(answerLost)).rejects.toThrow();
  // The upload has to work although the register is closed by now, whereas a new online sale would
  // be refused.
  await closeRegister();

  const log = vi.spyOn(console, 'error').mockReturnValue();
  const unreadable = { ...soldOut, cart: { id: 'broken', lineItems: [{}] } };
  // One result per sale, in the order of the upload. The unreadable sale fails and is logged, but
  // the sales after it are still stored. The sale that was already stored also counts as a
  // success.
  expect(await upload(soldOut, unreadable, sameNumber, answerLost)).toEqual([true, false, true, true]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();

  // An offline sale is accepted even if the product is sold out, so the stock can become negative.
  expect(await stockOf('2002')).toBe(-1);
  // `sameNumber` and `answerLost` each sold one unit. The second arrival of `answerLost` didn't
  // lower the stock again.
  expect(await stockOf('12')).toBe(298);
  // The stored sale has taken over the number, the time and the payment number from the printed
  // receipt.
  expect((await sell(answerLost)).body).toMatchObject({
    data: {
      invoiceSnapshot: {
        invoiceNumber: 'S20240305-5E812A-9017',
        completedAt: '2024-03-05T09:00:00.000Z',
        payments: [{ paymentNumber: 'PayS20240305-2-9-9041' }],
      },
    },
  });
  const older = { transactionReferenceId: sameNumber.cart.id, products: [], taxation: 'Inclusive' };
  // The number 9016 already belongs to `soldOut`, so this sale gets a new one and keeps 9016 only
  // as the displayed number. The new number is 9019 because `answerLost` had used 9018 before it
  // took over its printed number.
  expect((await manager.send('POST', '/api/pos/registers/9/sell', older)).body).toMatchObject({
    invoiceNumber: 'S20240305-9019',
    displayInvoiceNumber: 'S20240305-5E812A-9016',
  });
  // The counter for payments follows the printed payment numbers too, here the part after the last
  // hyphen.
  expect((await manager.send('GET', '/api/payments/last-number')).body).toBe(9041);
});
