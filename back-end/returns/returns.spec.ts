/*
 * Checks returns and debt payments from end to end against a running test back end. Each scenario
 * sells through the API, reads the sale back, prepares the return with the app's own code and
 * sends it. Afterwards the tests compare refunds, stock, debt and the report from closing the
 * register. The whole suite runs once for each API family. The tests share one signed-in client,
 * and its data is reset before each test.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { SaleWithReturns } from '../../src/invoices/reborn-invoice';
import { returnableProducts } from '../../src/invoices/returns/lines/build-return-lines';
import { allocateRefund } from '../../src/invoices/returns/payment/allocate-refund';
import { buildReturnRequest } from '../../src/invoices/returns/payment/return-request';
import { refundOf } from '../../src/invoices/returns/refund/refund';
import type { SoldInvoice } from '../../src/invoices/returns/refund/sold-invoice';
import { chosenUnits, canBeReturned, type ReturnChoice } from '../../src/invoices/returns/return-choice';
import type { LegacyPosInvoice } from '../../src/receipts/record/legacy-pos-invoice';
import type { RegisterPaymentMethod } from '../../src/registers/register-types';
import { round } from '../amounts';
import { startTestBackEnd, type TestClient } from '../client.testing';
import { demoState } from '../demo-merchant';
import { isFields, type Fields } from '../http/fields';
import { paymentMethods } from '../registers/demo-registers';
import { newerSaleBody, olderSaleBody, type DemoSale } from '../sales/demo-sale';
import type { Merchant } from '../state';
import { returnBody as demoReturnBody } from './demo-return';
import type { Family } from './refund-of';

const { cash, storeCredit } = paymentMethods;
let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd('manager.new@example.com');
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

/**
 * The counter runs on through the whole file, so no two requests share an id unless a test repeats
 * one on purpose.
 */
let count = 0;
const newId = () => `return-test-${++count}`;
const registerId = 9;

/**
 * Builds a separate copy of the demo shop, used only to write request bodies. Changing its tax
 * setting doesn't change the back end, which a test must switch with `/api/dev/prices`.
 */
function shopWith(withTax: boolean): Merchant {
  const shop = demoState(manager.backEnd.address).merchants.get('demo');
  if (!shop) throw new Error('The demo shop is missing.');
  shop.prices.sellTaxation = withTax ? 'Inclusive' : 'Exclusive';
  return shop;
}

async function sell(family: Family, sale: Omit<DemoSale, 'registerId'>, shop = shopWith(true)) {
  const id = newId();
  const whole = { ...sale, registerId };
  const answer =
    family === 'older'
      ? await manager.send('POST', '/api/pos/registers/9/sell', olderSaleBody(shop, whole, id))
      : await manager.send('POST', '/api/vostane/pos/sell', newerSaleBody(shop, whole, id));
  // Stops at once with the full answer if the sale fails. Otherwise the test would fail later with
  // a less useful message about the return.
  if (answer.status !== 200 || !isFields(answer.body)) throw new Error(JSON.stringify(answer));
  // The older API returns the invoice id at the top level, the newer one inside
  // `data.invoiceSnapshot`.
  const { data, id: olderId } = answer.body as { data?: { invoiceSnapshot: { id: number } }; id?: number };
  return Number(olderId ?? data?.invoiceSnapshot.id);
}

/*
 * The next functions read a sale and prepare its return with the app's own code. The tests therefore also check that
 * the app and the back end calculate the same refund.
 */

async function read(family: Family, id: number): Promise<SoldInvoice> {
  if (family === 'newer') {
    const { data } = await manager.ask('GET', `/api/vostane/invoices/return?invoiceId=${id}`);
    return data as SaleWithReturns;
  }
  // The older API needs two requests, one for the sale and one for its previous returns. The newer
  // API delivers both in one answer.
  const sale = (await manager.ask('GET', `/api/pos/invoices/${id}`)) as unknown as LegacyPosInvoice;
  const { body } = await manager.send('GET', `/api/pos/invoices/return/${id}`);
  return { sale, returns: body as LegacyPosInvoice[] };
}

interface Picked {
  /** The number of units to return from each line. By default, everything that can still be returned. */
  readonly units?: number;
  /**
   * The serial or batch numbers to return, one unit of each. `pick` gives the same list to every
   * line, so this suits a sale with a single tracked line.
   */
  readonly tracks?: readonly string[];
}

/** Chooses the products to return, as a cashier does in the app, and calculates the refund. */
function pick(sold: SoldInvoice, { units, tracks = [] }: Picked = {}) {
  const products = returnableProducts(sold);
  // Digital products are never selected. Promotion groups are selected only if `units` is missing,
  // that is, when everything that is left goes back.
  const choice: ReturnChoice = {
    lines: new Map(
      products.lines.map(({ id, maxToReturn, isDigital }) => [
        id,
        {
          selected: !isDigital,
          quantity: units ?? maxToReturn,
          tracks: tracks.map((trackNo) => ({ trackNo, quantity: 1 })),
        },
      ]),
    ),
    groupIds: new Set(units === undefined ? products.promotionGroups.map(({ id }) => id) : []),
  };
  // The refund is calculated from the same units that later go into the request, so the amount and
  // the returned lines belong together.
  const chosen = chosenUnits(products, choice);
  return {
    units: chosen,
    groupIds: choice.groupIds,
    isPossible: canBeReturned(products, choice),
    amount: refundOf(sold, chosen).total,
  };
}

/**
 * Builds the request that the app would send. `paid` is the amount to refund and `debit` is what
 * the customer still owes; what isn't set off against the debt goes to the method `rest`. Each
 * call creates a new cart id, so a test that wants to repeat a request must send the same body
 * object again.
 */
function returnBody(
  sold: SoldInvoice,
  { units, groupIds }: ReturnType<typeof pick>,
  paid: number,
  debit = 0,
  rest: RegisterPaymentMethod = cash,
): object {
  return buildReturnRequest(sold, {
    units,
    groupIds,
    allocations: allocateRefund(paid, debit, { rest }),
    register: { id: registerId },
    sellRegister: { stockLocationId: 2 },
    userId: 1,
    cartId: newId(),
  }).body;
}

const send = (family: Family, body: object) =>
  manager.send('POST', family === 'older' ? '/api/pos/registers/9/return' : '/api/vostane/pos/return', body);
/**
 * Closes the register without any counted amounts, which is why the reports in these tests show
 * `counted: 0`.
 */
const closeRegister = () => manager.ask('PUT', '/api/pos/registers/9/close', { closingLogs: [] });

/**
 * Reads the stock at location 2, the same location that the return requests name. The result is
 * `undefined` if the product has no row there.
 */
async function stockOf(sku: string): Promise<unknown> {
  const body = await manager.ask('GET', `/api/pos/locations/2/scanner/${sku}`);
  const [row] = body.ProductVariantToStockLocations as Fields[];
  return row?.quantity;
}

const coffee = { sku: '1001', quantity: 3 };
const burger = { sku: '6001', quantity: 3, extras: [{ id: 2, quantity: 2 }] };
/** Muffins have the promotion "buy two, get one free", so the customer pays for three of these four muffins. */
const muffins = { sku: '6403', quantity: 4 };

describe.each<Family>(['older', 'newer'])('returns with the %s API', (family) => {
  it.each<[string, Omit<DemoSale, 'registerId' | 'paidWith'>]>([
    ['products at their normal price', { lines: [{ sku: '2011', quantity: 3 }] }],
    ['a product with a simple promotion', { lines: [coffee] }],
    ['products with extras', { lines: [burger, { sku: '2013', quantity: 3 }] }],
    ['a product with extras and a discount', { lines: [{ ...burger, discount: { rate: 0.07 } }] }],
    [
      'products with a discount on the whole sale',
      { lines: [burger, coffee, { sku: '2012', quantity: 2 }], invoiceDiscount: 0.1 },
    ],
    ['products with the promotion "buy two, get one free"', { lines: [muffins] }],
    [
      'products with the promotion "buy two, get one free" and a discount on the whole sale',
      { lines: [muffins, burger], invoiceDiscount: 0.15 },
    ],
  ])('after a sale of %s, two returns together refund exactly the amount paid', async (_, sale) => {
    // The first round uses prices with tax, the second prices without tax.
    for (const withTax of [true, false]) {
      // The previous round has closed the register and left its sale and returns behind. Without
      // this reset, the report of the second round would not start from the same state.
      await manager.ask('POST', '/api/dev/reset');
      // This setting must match `shopWith(withTax)` below, because the request body is calculated
      // from that copy of the shop.
      await manager.ask('POST', '/api/dev/prices', { withTax });
      // The stock is read before the sale, so the comparison at the end shows that the returns
      // bring back exactly what the sale took.
      const before = await Promise.all(sale.lines.map(({ sku }) => stockOf(sku)));
      // In a shop, some cashiers may use the older API and others the newer one. To test this as well, the sale and its
      // returns use different APIs in the second round of the loop, when `withTax` is `false`.
      const seller = withTax ? family : family === 'older' ? 'newer' : 'older';
      const id = await sell(seller, { ...sale, paidWith: [cash] }, shopWith(withTax));
      const sold = await read(family, id);
      const total = Number('sale' in sold ? sold.sale.totalTaxInclusive : sold.sellInvoice.total);
      // At this point nothing has been returned, so returning everything must refund the full
      // total of the sale.
      expect(pick(sold).amount).toBe(round(total));

      // Takes one unit from each line, so lines with more units keep a remainder for the second
      // return.
      const first = pick(sold, { units: 1 });
      const firstReturn = returnBody(sold, first, first.amount);
      const answer = await send(family, firstReturn);
      expect(answer).toMatchObject({ status: 200 });
      // The same body is sent again, as after a lost connection. The answer must be identical, and
      // the later checks of the stock and of the two counted returns would reveal a return that
      // was stored twice.
      expect(await send(family, firstReturn)).toEqual(answer);

      // The sale must be read again, because `sold` doesn't know about the first return. The app
      // needs the earlier returns to work out the remaining units and the remaining amount.
      const left = await read(family, id);
      const rest = pick(left);
      expect(rest).toMatchObject({ isPossible: true, amount: round(total - first.amount) });
      // The second return refunds the rest of the amount paid. This must be the price of the remaining units, apart
      // from a small rounding difference.
      const alone = refundOf(sold, rest.units).total;
      // `alone` is calculated from `sold`, as if there had been no first return. It may therefore
      // differ from the real second refund by a rounding difference of less than 0.02.
      expect(Math.abs(alone - rest.amount)).toBeLessThan(0.02);
      expect(await send(family, returnBody(left, rest, rest.amount))).toMatchObject({ status: 200 });
      expect(returnableProducts(await read(family, id)).lines.every(({ returned }) => returned)).toBe(true);

      expect(await Promise.all(sale.lines.map(({ sku }) => stockOf(sku)))).toEqual(before);
      const report = await closeRegister();
      // The sale and its two returns cancel each other out, so the tax is 0. The cash taken for
      // the sale has been paid out again, which leaves the 500 that was in the drawer before.
      expect(report).toMatchObject({ totalReturns: { quantity: 2 }, totalTax: 0 });
      expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 500, counted: 0 });
    }
  });

  it('if the units of a product are returned one by one, the refunds add up to exactly the price paid', async () => {
    // The card shares the discount on the whole sale but isn't returned. The expected refunds
    // cover only the phone covers: 14.03 + 14.03 + 14.02 = 42.08.
    const card = { sku: '8001', quantity: 1, eCards: [{ id: 105200, code: '8001-7919' }] };
    const covers = { sku: '2011', quantity: 3 };
    const id = await sell(family, { lines: [covers, card], invoiceDiscount: 0.15, paidWith: [cash] });
    // After the discount, the three phone covers cost 42.08 SAR. The last refund is lower, so that all refunds add up
    // to this amount.
    for (const amount of [14.03, 14.03, 14.02]) {
      // Each refund depends on the ones before it, so the sale is read again in every round. A
      // third of 42.08 rounds to 14.03, and after two such refunds 14.02 is left.
      const sold = await read(family, id);
      const one = pick(sold, { units: 1 });
      expect(one.amount).toBe(amount);
      expect(await send(family, returnBody(sold, one, one.amount))).toMatchObject({ status: 200 });
    }
  });

  it('refuses a return if the refund is wrong or would be store credit without a customer, or if a product wasn’t sold or was already returned', async () => {
    const phones = { sku: '5001', quantity: 3, serials: ['PH-2001', 'PH-2002', 'PH-2003'] };
    const id = await sell(family, { lines: [phones], paidWith: [cash] });
    const sold = await read(family, id);
    const first = pick(sold, { units: 1, tracks: ['PH-2001'] });
    const one = first.amount;
    const lineId = returnableProducts(sold).lines[0]?.id ?? 0;
    // The app never sends invalid returns, so the test builds these requests itself.
    const back = (units: number, amount: number, ...tracks: string[]) =>
      send(
        family,
        demoReturnBody(family, {
          saleId: id,
          id: newId(),
          registerId,
          locationId: 2,
          lines: [{ lineId, units, tracks }],
          paidWith: cash,
          amount,
        }),
      );

    // Apart from the payment method, this return is valid: the app's code built it with a serial
    // number from the sale. It is refused because the sale has no customer who could receive the
    // credit.
    expect((await send(family, returnBody(sold, first, one, 0, storeCredit))).status).toBe(400);
    // The next three requests are refused as invalid in themselves: a refund that is 0.01 too
    // high, a return without units, and a phone without its serial number.
    expect((await back(1, one + 0.01, 'PH-2001')).status).toBe(400);
    expect((await back(0, 0)).status).toBe(400);
    expect((await back(1, one)).status).toBe(400);
    // Status 409 means that the request conflicts with the sale. This serial number wasn't part of
    // it, and the next request returns four phones although only three were sold.
    expect((await back(1, one, 'PH-2004')).status).toBe(409);
    expect((await back(4, one * 4, 'PH-2001', 'PH-2002', 'PH-2003', 'PH-2004')).status).toBe(409);
    expect((await back(1, one, 'PH-2002')).status).toBe(200);
    // `back` creates a new id for each call, so this is a second return of the same phone and not
    // a repeated request.
    expect((await back(1, one, 'PH-2002')).status).toBe(409);
    // Only the one accepted return may have raised the stock. A refused request that had already
    // put phones back would show up here.
    expect(await stockOf('5001')).toBe(2);
  });

  it("each payment and each return lowers the customer's debt exactly once", async () => {
    // The customer buys two clocks for 132 SAR, pays 20 SAR and owes 112 SAR.
    const clock = { lines: [{ sku: '2009', quantity: 2 }], paidWith: [cash], customerId: 4 } as const;
    const id = await sell(family, { ...clock, unpaid: 112 });
    // The two APIs use different names for the list of invoices that a payment settles.
    const older = { invoicesDetails: [{ id, amount: 40 }] };
    const newer = { invoices: [{ id, amount: 40 }] };
    const path =
      family === 'older'
        ? '/api/payments/receive-debit-from-customer'
        : '/api/vostane/customers/receive-debit';
    // Each payment gets a new reference by default. A test passes a fixed reference, such as
    // `debt-1`, to send the same payment twice.
    const collect = (body: object, transactionReferenceId = newId()) =>
      manager.send('POST', path, { registerId, paymentMethod: cash, transactionReferenceId, ...body });
    const first = await collect(family === 'older' ? older : newer, 'debt-1');
    expect(first.status).toBe(200);
    // The repeated payment gets the first answer again and must not count twice. The debt is now
    // 112 - 40 = 72 SAR.
    expect(await collect(family === 'older' ? older : newer, 'debt-1')).toEqual(first);

    const sold = await read(family, id);
    // The refund of 66 SAR is smaller than the debt of 72 SAR, so all of it lowers the debt and no
    // cash is paid out.
    const body = returnBody(sold, pick(sold, { units: 1 }), 66, 72);
    expect(await send(family, body)).toMatchObject({ status: 200 });
    // The sale cost 132 SAR. The customer has paid 20 SAR and later 40 SAR, and has returned a product for 66 SAR. So
    // the customer still owes 6 SAR.
    expect((await collect({ invoices: [{ id, amount: 6.01 }] })).status).toBe(409);
    expect((await collect({ invoices: [{ id, amount: 6 }] })).status).toBe(200);

    // The customer has paid 20 + 40 + 6 = 66 SAR in three payments. The returned clock covers the
    // other 66 SAR of the price, and this amount is recorded on the first of the three entries.
    const invoice = await manager.ask('GET', `/api/pos/invoices/${id}`);
    expect(invoice.PayableInvoice).toMatchObject({
      paidAmount: 66,
      debitAmount: 66,
      payableInvoices: [{ returnInvoicePaidAmount: 66 }, {}, {}],
    });
    const report = await closeRegister();
    // The drawer started with 500 SAR and received 20, 40 and 6 SAR. If the return had also paid
    // out cash, the expected amount would be lower.
    expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 566, counted: 0 });
  });
});
