import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { returnCartService } from '../../src/calc/pos-core/cart/return-cart-service';
import type { InvoiceVariant } from '../../src/calc/pos-core/cart/cart-types';
import { round, sum } from '../amounts';
import { demoState } from '../demo-merchant';
import { isFields, type Fields } from '../http/fields';
import { paymentMethods } from '../registers/demo-registers';
import { newerSaleBody, olderSaleBody, type DemoSale } from '../sales/demo-sale';
import type { Merchant } from '../state';
import { startTestBackEnd, type TestClient } from '../test-client';

const { cash } = paymentMethods;
let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd('manager.new@example.com');
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

let count = 0;
const newId = () => `return-test-${++count}`;
const registerId = 9;

function shopWith(withTax: boolean): Merchant {
  const shop = demoState(manager.backEnd.address).merchants.get('demo');
  if (!shop) throw new Error('No demo shop.');
  shop.prices.sellTaxation = withTax ? 'Inclusive' : 'Exclusive';
  return shop;
}

type Family = 'older' | 'newer';

/** Sells and gives the invoice in the form in which that family returns it. */
async function sell(family: Family, sale: Omit<DemoSale, 'registerId'>, shop = shopWith(true)) {
  const id = newId();
  const whole = { ...sale, registerId };
  const answer =
    family === 'older'
      ? await manager.send('POST', '/api/pos/registers/9/sell', olderSaleBody(shop, whole, id))
      : await manager.send('POST', '/api/vostane/pos/sell', newerSaleBody(shop, whole, id));
  if (answer.status !== 200 || !isFields(answer.body)) throw new Error(JSON.stringify(answer));
  const { data, id: olderId } = answer.body as { data?: { invoiceSnapshot: { id: number } }; id?: number };
  return Number(olderId ?? data?.invoiceSnapshot.id);
}

/* The till's side of both families, as small as it can be. */

interface Pick {
  readonly units: number;
  readonly cheaper?: number;
  readonly tracks?: readonly string[];
}

interface Sold {
  readonly total: number;
  readonly lines: readonly Fields[];
  readonly groupIds: readonly number[];
}

async function read(family: Family, id: number): Promise<Sold> {
  if (family === 'older') {
    const invoice = await manager.ask('GET', `/api/pos/invoices/${id}`);
    return {
      total: Number(invoice.totalTaxInclusive),
      lines: invoice.VariantToInvoices as Fields[],
      groupIds: (invoice.promotionGroups as { id: number }[]).map((group) => group.id),
    };
  }
  const { data } = await manager.ask('GET', `/api/vostane/invoices/return?invoiceId=${id}`);
  const { sellInvoice } = data as { sellInvoice: Fields };
  return {
    total: Number(sellInvoice.total),
    lines: sellInvoice.invoiceVariants as Fields[],
    groupIds: (sellInvoice.promotionGroups as { id: number }[]).map((group) => group.id),
  };
}

function amountOf(family: Family, { lines }: Sold, picks: readonly Pick[]): number {
  return sum(
    picks.map((pick, index) => (family === 'older' ? olderAmount : newerAmount)(lines[index], pick)),
  );
}

function olderAmount(line: Fields = {}, { units, cheaper = 0 }: Pick): number {
  const [quantity, covered, total] = [line.quantity, line.promotionQuantity, line.totalInclusive].map(Number);
  const { type } = (line.promotion ?? {}) as { type?: string };
  if (type !== 'conditional' || !quantity || !covered || covered === quantity) {
    return (Number(total) / Number(quantity)) * (units + cheaper);
  }
  const extras = (
    line.VariantToInvoiceExtras as { price: number; taxAmount: number; quantity: number }[]
  ).map((extra) => ((extra.price + extra.taxAmount) * extra.quantity) / quantity);
  const unit = (Number(line.costInclusive) + sum(extras)) * (1 - Number(line.discountRate));
  return unit * units + ((Number(total) - unit * (quantity - covered)) / covered) * cheaper;
}

interface NewerDiscount {
  readonly type: string;
  readonly rate: number;
  readonly unitAmount: number;
  readonly meta?: { readonly promotion: { readonly type: string } };
}

/** The return cart of the calculation library makes the refund. */
function newerAmount(line: Fields = {}, { units, cheaper = 0 }: Pick): number {
  const discounts = line.discounts as NewerDiscount[];
  const left = 1 - (discounts.find(({ type }) => type === 'Invoice')?.rate ?? 0);
  const own = discounts.find(({ type }) => type === 'Product');
  const promotion = discounts.find(({ type }) => type === 'Promotion');
  const isSimple = promotion?.meta?.promotion.type === 'simple';
  const settings = { allowInsufficientStock: true, allowCostGreaterThanPrice: true, discountLimit: 1 };
  let cart = returnCartService.getNewCart('Retail', 'Inclusive', [], settings);
  for (const [quantity, promoted] of [
    [units, isSimple],
    [cheaper, true],
  ] as const) {
    if (quantity === 0) continue;
    const price = Number(line.sellPrice) + Number(line.unitExtrasTotal);
    const variant = {
      ...(line as unknown as InvoiceVariant),
      sellPrice: (price - (promoted ? (promotion?.unitAmount ?? 0) : 0)) * left,
      discounts: own
        ? [
            {
              ...own,
              type: 'Product',
              name: '',
              total: 0,
              amountType: 'Fixed',
              unitAmount: own.unitAmount * left,
            },
          ]
        : [],
      meta: {},
    } as InvoiceVariant;
    cart = returnCartService.addReturnLineItem(cart, variant, quantity, false, String(line.id));
  }
  return cart.amountSummary.total;
}

function returnBody(
  family: Family,
  saleId: number,
  sold: Sold,
  picks: readonly Pick[],
  paid: number,
  groups = false,
) {
  const groupIds = groups ? sold.groupIds : [];
  const chosen = picks.flatMap((pick, index) => {
    const line = sold.lines[index];
    return line && pick.units + (pick.cheaper ?? 0) > 0 ? [{ pick, line }] : [];
  });
  if (family === 'older') {
    return {
      saleInvoiceId: saleId,
      transactionReferenceId: newId(),
      promotionGroupIds: groupIds,
      products: chosen.map(({ line, pick: { units, cheaper = 0, tracks = [] } }) => ({
        sellVariantId: line.id,
        quantity: -units,
        promotionQuantity: -cheaper,
        selectedSerials: tracks,
        selectedBatches: [],
      })),
      payments: paid === 0 ? [] : [{ PaymentMethod: cash, amount: -paid }],
    };
  }
  return {
    sellInvoiceId: saleId,
    registerId,
    stockLocationId: 2,
    payments:
      paid === 0
        ? []
        : [{ amount: paid, paymentMethodId: 1, paymentMethodName: 'Cash', paymentMethodType: 'Cash' }],
    cart: {
      id: newId(),
      promotionGroups: groupIds.map((id) => ({ id })),
      lineItems: chosen.map(({ line, pick: { units, cheaper = 0, tracks = [] } }) => ({
        id: String(line.id),
        quantity: units + cheaper,
        trackDetails: tracks.map((trackNo) => ({ trackNo, quantity: 1 })),
      })),
    },
  };
}

const send = (family: Family, body: object) =>
  manager.send('POST', family === 'older' ? '/api/pos/registers/9/return' : '/api/vostane/pos/return', body);
const closeRegister = () => manager.ask('PUT', '/api/pos/registers/9/close', { closingLogs: [] });

async function stockOf(sku: string): Promise<unknown> {
  const body = await manager.ask('GET', `/api/pos/locations/2/scanner/${sku}`);
  const [row] = body.ProductVariantToStockLocations as Fields[];
  return row?.quantity;
}

const coffee = { sku: '1001', quantity: 3 };
const burger = { sku: '6001', quantity: 3, extras: [{ id: 2, quantity: 2 }] };
/** Two of the four are paid for a third one. */
const muffins = { sku: '6403', quantity: 4 };

describe.each<Family>(['older', 'newer'])('the %s family', (family) => {
  it.each<[string, Omit<DemoSale, 'registerId' | 'paidWith'>]>([
    ['at list prices', { lines: [{ sku: '2011', quantity: 3 }] }],
    ['a plain promotion', { lines: [coffee] }],
    ['extras', { lines: [burger, { sku: '2013', quantity: 3 }] }],
    ['extras and a line discount', { lines: [{ ...burger, discount: { rate: 0.07 } }] }],
    ['an invoice discount', { lines: [burger, coffee, { sku: '2012', quantity: 2 }], invoiceDiscount: 0.1 }],
    ['buy two, get one free', { lines: [muffins] }],
    ['buy two, get one free, under an invoice discount', { lines: [muffins, burger], invoiceDiscount: 0.15 }],
  ])('gives back what was paid, in two parts: %s', async (_, sale) => {
    for (const withTax of [true, false]) {
      await manager.ask('POST', '/api/dev/reset');
      await manager.ask('POST', '/api/dev/prices', { withTax });
      const before = await Promise.all(sale.lines.map(({ sku }) => stockOf(sku)));
      // Every other time it was sold with the other family.
      const seller = withTax ? family : family === 'older' ? 'newer' : 'older';
      const id = await sell(seller, { ...sale, paidWith: [cash] }, shopWith(withTax));
      const sold = await read(family, id);

      const first = sold.lines.map(() => ({ units: 1 }));
      const firstAmount = round(amountOf(family, sold, first));
      const firstReturn = returnBody(family, id, sold, first, firstAmount);
      const answer = await send(family, firstReturn);
      expect(answer).toMatchObject({ status: 200 });
      expect(await send(family, firstReturn)).toEqual(answer);

      const hasGroup = sold.groupIds.length > 0;
      const rest = sold.lines.map(({ sku, quantity }) => {
        const cheaper = hasGroup && sku === muffins.sku ? 1 : 0;
        return { units: Number(quantity) - 1 - cheaper, cheaper };
      });
      const restAmount = round(sold.total - firstAmount);
      // The units alone come to the same, but for the rounding.
      expect(Math.abs(amountOf(family, sold, rest) - restAmount)).toBeLessThan(0.02);
      expect(await send(family, returnBody(family, id, sold, rest, restAmount, true))).toMatchObject({
        status: 200,
      });

      expect(await Promise.all(sale.lines.map(({ sku }) => stockOf(sku)))).toEqual(before);
      const report = await closeRegister();
      expect(report).toMatchObject({ totalReturns: { quantity: 2 }, totalTax: 0 });
      expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 500, counted: 0 });
    }
  });

  it('refuses what was not sold, came back before, or costs something else', async () => {
    const phones = { sku: '5001', quantity: 3, serials: ['PH-2001', 'PH-2002', 'PH-2003'] };
    const id = await sell(family, { lines: [phones], paidWith: [cash] });
    const sold = await read(family, id);
    const one = round(sold.total / 3);
    const back = (units: number, amount: number, ...tracks: string[]) =>
      send(family, returnBody(family, id, sold, [{ units, tracks }], amount));

    expect((await back(1, one + 0.01, 'PH-2001')).status).toBe(400);
    expect((await back(0, 0)).status).toBe(400);
    expect((await back(1, one)).status).toBe(400);
    expect((await back(1, one, 'PH-2004')).status).toBe(409);
    expect((await back(4, one * 4, 'PH-2001', 'PH-2002', 'PH-2003', 'PH-2004')).status).toBe(409);
    expect((await back(1, one, 'PH-2002')).status).toBe(200);
    expect((await back(1, one, 'PH-2002')).status).toBe(409);
    expect(await stockOf('5001')).toBe(2);
  });

  it('collects debts, once, and takes returned goods off them', async () => {
    // 66.00, of which 46.00 are open
    const clock = { lines: [{ sku: '2009', quantity: 2 }], paidWith: [cash], customerId: 4 } as const;
    const id = await sell(family, { ...clock, unpaid: 112 });
    const older = { invoicesDetails: [{ id, amount: 40 }] };
    const newer = { invoices: [{ id, amount: 40 }] };
    const path =
      family === 'older'
        ? '/api/payments/receive-debit-from-customer'
        : '/api/vostane/customers/receive-debit';
    const collect = (body: object, transactionReferenceId = newId()) =>
      manager.send('POST', path, { registerId, paymentMethod: cash, transactionReferenceId, ...body });
    const first = await collect(family === 'older' ? older : newer, 'debt-1');
    expect(first.status).toBe(200);
    expect(await collect(family === 'older' ? older : newer, 'debt-1')).toEqual(first);

    const sold = await read(family, id);
    const against = { PaymentMethod: { name: 'DebitCard', type: 'DebitCard' }, amount: -66 };
    const share = {
      amount: 66,
      paymentMethodName: 'DebitCard',
      paymentMethodType: 'DebitCard',
      type: 'Credit',
    };
    const body = returnBody(family, id, sold, [{ units: 1 }], 66);
    expect(await send(family, { ...body, payments: [family === 'older' ? against : share] })).toMatchObject({
      status: 200,
    });
    // 132 − 20 − 40 − 66
    expect((await collect({ invoices: [{ id, amount: 6.01 }] })).status).toBe(409);
    expect((await collect({ invoices: [{ id, amount: 6 }] })).status).toBe(200);

    const invoice = await manager.ask('GET', `/api/pos/invoices/${id}`);
    expect(invoice.PayableInvoice).toMatchObject({
      paidAmount: 66,
      debitAmount: 66,
      payableInvoices: [{ returnInvoicePaidAmount: 66 }, {}, {}],
    });
    const report = await closeRegister();
    expect(report.paymentMethods).toContainEqual({ id: 1, name: 'Cash', expected: 566, counted: 0 });
  });
});
