/*
 * Tests the invoice lists and single invoices of both APIs against one running back end. `sell`
 * stores a sale through either API, and `find` sends the same filter to both and compares the
 * answers before returning them. The tests share one signed-in manager, and the back end is reset
 * before each test, so sales from one test don't appear in the next.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';
import { demoState } from '../demo-merchant';
import type { Fields } from '../http/fields';
import { paymentMethods } from '../registers/demo-registers';
import { newerSaleBody, olderSaleBody, type DemoSale } from '../sales/demo-sale';
import type { Merchant } from '../state';

let manager: TestClient;
let shop: Merchant | undefined;
beforeAll(async () => {
  manager = await startTestBackEnd('manager.new@example.com');
  shop = demoState(manager.backEnd.address).merchants.get('demo');
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

const { cash, mada } = paymentMethods;
/**
 * Never reset, so that each sale gets its own ID, even across tests: `list-test-1`, `list-test-2`
 * and so on.
 */
let count = 0;

async function sell(family: 'older' | 'newer', sale: Omit<DemoSale, 'registerId'>): Promise<string> {
  if (!shop) throw new Error('The demo shop is missing.');
  const whole = { ...sale, registerId: 9 };
  const id = `list-test-${++count}`;
  // The two APIs return the invoice number in different places: nested in `data.invoiceSnapshot`
  // here, and at the top level below.
  if (family === 'newer') {
    const { data } = await manager.ask('POST', '/api/vostane/pos/sell', newerSaleBody(shop, whole, id));
    return (data as { invoiceSnapshot: { invoiceNumber: string } }).invoiceSnapshot.invoiceNumber;
  }
  const invoice = await manager.ask('POST', '/api/pos/registers/9/sell', olderSaleBody(shop, whole, id));
  return String(invoice.invoiceNumber);
}

/**
 * Returns the numbers of the three newest invoices that match a filter. The back end has an older and a newer API, so
 * this function asks both, and fails if their results differ.
 */
async function find(filter: Record<string, string>, kind = ['SELL', 'POSSale']): Promise<unknown[]> {
  // `kind` holds one value for each API: first `sellType` for the older one, then `type` for the
  // newer one.
  const [sellType = '', type = ''] = kind;
  const { payment = '', ...others } = filter;
  const query = (more: Record<string, string>) =>
    new URLSearchParams({ offset: '0', limit: '3', ...others, ...more });
  const older = await manager.ask(
    'GET',
    `/api/orders/invoices?${query({ payment, sellType, app: 'new POS' })}`,
  );
  const newer = await manager.ask(
    'GET',
    `/api/vostane/invoices?${query({ paymentIds: payment, type, source: 'POS' })}`,
  );
  const numbers = (rows: unknown) => (rows as Fields[]).map(({ invoiceNumber }) => invoiceNumber);
  expect(numbers(newer.data)).toEqual(numbers(older.result));
  // Comparing the totals also reveals differences beyond the three rows that were requested.
  expect(newer.meta).toEqual({ total: older.total });
  return numbers(older.result);
}

it('the older and the newer API find the same sales, no matter which of them stored the sale', async () => {
  const coffee = await sell('older', {
    lines: [{ sku: '1001', quantity: 1 }],
    paidWith: [mada],
    customerId: 1,
  });
  const phone = await sell('newer', {
    lines: [{ sku: '5001', quantity: 1, serials: ['PH-2001'] }],
    paidWith: [cash, [mada, 10]],
  });
  // Newest first, so the phone comes before the coffee. The slice leaves room for an older invoice
  // in third place.
  expect((await find({})).slice(0, 2)).toEqual([phone, coffee]);
  // Without its first character, the number still matches, because the filter looks for a part of
  // the text.
  expect(await find({ invoiceNumber: coffee.slice(1) })).toEqual([coffee]);
  expect((await find({ customer: 'النور' }))[0]).toBe(coffee);
  expect((await find({ searchVariant: 'PHONE' }))[0]).toBe(phone);
  expect(await find({ serialNumber: 'PH-2001' })).toEqual([phone]);
  expect((await find({ payment: '1|3' }))[0]).toBe(phone);
  // One matching payment is enough: the phone was paid partly in cash, but its mada payment makes
  // it match too.
  expect((await find({ payment: '2' })).slice(0, 2)).toEqual([phone, coffee]);
  // The filters must also accept times in the format of `toUTCString`, not only ISO times.
  const [yesterday, tomorrow] = [-1, 1].map((days) => new Date(Date.now() + days * 86_400_000).toUTCString());
  expect((await find({ fromDate: yesterday ?? '', toDate: tomorrow ?? '' }))[0]).toBe(phone);
  expect(await find({ fromDate: tomorrow ?? '' })).toEqual([]);
  expect(await find({ invoiceNumber: coffee }, ['RETURN', 'POSReturn'])).toEqual([]);
  // The older API needs `all` to include every kind, whereas the newer one ignores an empty
  // `type`.
  expect(await find({ invoiceNumber: coffee }, ['all', ''])).toEqual([coffee]);

  const trainee = await manager.as('trainee@example.com');
  expect((await trainee.send('GET', '/api/orders/invoices')).status).toBe(403);
});

it('the older and the newer API show the same total for every sale and every return', async () => {
  const { result } = await manager.ask('GET', '/api/orders/invoices?sellType=all&limit=70');
  const ids = (result as Fields[]).map(({ id }) => String(id));
  // Makes sure that the checks below run on a full list and don't pass just because few invoices
  // were found.
  expect(ids).toHaveLength(70);
  await Promise.all(
    ids.map(async (id) => {
      const older = await manager.ask('GET', `/api/pos/invoices/${id}`);
      // This route accepts the ID of a return as well; `sellInvoice` is then the return itself.
      const { data } = await manager.ask('GET', `/api/vostane/invoices/return?invoiceId=${id}`);
      const { sellInvoice } = data as { sellInvoice: Fields };
      expect(sellInvoice.total).toBe(Math.abs(Number(older.totalTaxInclusive)));
      const lines = sellInvoice.invoiceVariants as Fields[];
      expect(lines).toHaveLength((older.VariantToInvoices as unknown[]).length);
      // JSON turns NaN and Infinity into null, which `Number.isFinite` rejects, so a failed
      // calculation in the back end is noticed here.
      for (const line of lines)
        expect([line.total, line.sellPrice, line.quantity].every(Number.isFinite)).toBe(true);
    }),
  );
});
