import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { identityToken } from '../../../back-end/demo-client.testing';
import { DiscountType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import { MessageService } from '../../core/messages/message-service';
import type { StoredInvoice } from '../../receipts/receipt-documents';
import { RegisterService } from '../../registers/register-service';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import type { ExtraEntry } from '../../sale/cart/cart-line';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SaleFactsService } from '../request/sale-facts-service';
import { newer, older, TestTill } from '../till.testing';
import { LastNumbersService } from './last-numbers-service';
import {
  openOfflineTill,
  pay,
  queued,
  scan,
  setOnline,
  stockAtBackEnd,
  stockOnDevice,
  upload,
} from './offline-till.testing';

vi.setConfig({ testTimeout: 60_000 });

let till: TestTill;
const refusal = vi.spyOn(MessageService.prototype, 'error');
const put = vi.spyOn(IDBObjectStore.prototype, 'put');

beforeEach(() => vi.clearAllMocks());
afterEach(() => {
  vi.useRealTimers();
  put.mockReset();
  return till.close();
});

/**
 * The tests compare the invoice of an offline sale with the invoice of the same sale made online. They ignore these
 * fields, because the fields differ between any two sales or aren't shown on the receipt.
 */
const own = new Set([
  ...['id', 'createdAt', 'completeDate', 'completedAt', 'paymentDueDate', 'date', 'formattedDate'],
  ...['invoiceNumber', 'displayInvoiceNumber', 'orderNumber', 'paymentNumber', 'displayPaymentNumber'],
  ...[
    'availableLocationQuantity',
    'oldCost',
    'newCost',
    'packCost',
    'unitCost',
    'cost',
    'isOfflineFirst',
    'invoiceId',
  ],
  ...['userName', 'returnInvoicePaidAmount', 'PaymentToPayableInvoices', 'isDefault', 'registerJson'],
  ...[
    'Customer',
    'customer',
    'merchantLocation',
    'WeightedVariantToInvoice',
    'shiftId',
    'code',
    'ecardId',
    'VariantToInvoiceTracks',
    'trackType',
    'batches',
    'serials',
  ],
]);
const printedOf = (invoice: StoredInvoice | undefined) =>
  JSON.parse(JSON.stringify(invoice, (key, value: unknown) => (own.has(key) ? undefined : value))) as object;

/**
 * Adds products of several types to the cart, such as a pack, a composite product and a product with serial numbers.
 * Also gives the whole cart a discount. `set` is the SKU of the composite product.
 */
async function fill(set = '7003'): Promise<void> {
  for (const [sku, quantity] of [
    ['1001', 2],
    ['4006', 2],
    [set, 1],
    ['5001', 1],
    ['5101', 2],
    ['8001', 1],
  ] as const)
    expect(await till.add(sku, quantity), sku).toBe(true);
  await till.add('6001', 2, [await colaWithBurger()]);
  await TestBed.inject(SaleCartService).setGeneralDiscount({ type: DiscountType.PERCENTAGE, amount: 10 });
}

it.each([older, newer])(
  'prints and stores an offline sale in the same way as an online sale (signed in as $email)',
  async (seller) => {
    till = await openOfflineTill(seller);
    await fill();
    const { total } = TestBed.inject(SaleCartService).totals();
    const online = await pay(till, 10);
    await fill();
    setOnline(false);
    const offline = await pay(till, 10);
    expect(String(offline?.invoiceNumber)).toMatch(
      seller === older ? /^S6\d{8}-1-6-\d+$/ : /^S\d{8}-[0-9A-F]+-\d+$/,
    );
    expect(printedOf(offline)).toMatchObject(printedOf(online));
    const [tickets, offlineTickets] = till.tickets;
    expect(tickets?.length).toBeGreaterThan(0);
    expect(offlineTickets).toEqual(tickets);
    const noted = (prefix: string) => till.database.config.where('key').startsWith(prefix).count();
    // The device still has one sale to upload (the offline one), no unfinished payments, and two receipts to print (for
    // the online and the offline sale).
    expect([await queued(till), await noted('payment/'), await noted('paper/')]).toEqual([1, 0, 2]);

    setOnline(true);
    await upload(till);
    for (const sku of ['1001', '4001', '6401', '5001', '5101', '8001'])
      expect(await stockOnDevice(till, sku, seller), sku).toEqual(await stockAtBackEnd(sku, seller));
    const { Cash: cash, ...others } = await till.closeRegister();
    expect([cash, others]).toEqual([2 * (total - 10), { sales: 2, owed: 20 }]);
  },
);

it('a product in the cart can be sold offline even if it is missing from the device’s database', async () => {
  till = await openOfflineTill();
  await till.device.callDevSwitch('settings', { 'sell.on.quantity.lt.zero': '0' });
  await till.restart();
  // Sell a gift set of single products, without packs such as a six-pack of cola. This test later deletes the product
  // data. Without this data, the device doesn't know what a pack contains, and a set with packs can't be sold offline.
  const set = '7001';
  await fill(set);
  const online = await pay(till);
  await fill(set);
  await till.device.callDevSwitch('lose-sale-answers', { next: 99 });
  await pay(till);
  await till.restart();
  await till.database.offlineProductVariants.clear();
  setOnline(false);
  await till.device.until(() => expect(till.receipts).toHaveLength(2));
  expect(printedOf(till.receipts[1])).toMatchObject(printedOf(online));

  await fill(set);
  expect(printedOf(await pay(till))).toMatchObject(printedOf(online));
});

it('assigns an offline sale to the register’s current shift, even if another device opened the shift', async () => {
  till = await openOfflineTill();
  TestBed.inject(InactiveTabService);
  const { user } = await TestBed.inject(SaleFactsService).get();
  setOnline(false);
  await till.closeRegister();
  const { shiftId } = await firstValueFrom(
    TestBed.inject(RegisterService).openRegister(older.registerId, { userId: user.id, amount: 500 }),
  );
  till.device.requests.length = 0;
  setOnline(true);
  await till.device.until(() =>
    expect(till.device.requests).toContain('/api/pos-service/registers/6/selling-session'),
  );
  setOnline(false);
  await till.add('1001');
  await pay(till);
  expect(await till.database.sell.toArray()).toEqual([expect.objectContaining({ shiftId })]);
});

it('if the back end’s response to a sale is lost, the sale is still recorded only once', async () => {
  till = await openOfflineTill();
  await till.add('1001');
  // Drop many responses, not just one. The browser retries a request by itself on each open connection, so with a
  // single dropped response the app could still get an answer.
  await till.device.callDevSwitch('lose-sale-answers', { next: 99 });
  await pay(till);
  expect(till.receipts).toEqual([]);
  setOnline(false);
  await till.device.until(() => expect(till.receipts).toHaveLength(1));
  const number = String(till.receipts[0]?.invoiceNumber);
  expect([number, TestBed.inject(SaleCartService).isEmpty()]).toEqual([expect.stringMatching(/^S6/), true]);

  await till.device.callDevSwitch('lose-sale-answers', { next: 0 });
  setOnline(true);
  await upload(till);
  expect(await till.closeRegister()).toEqual({ sales: 1, Cash: 34.5 });
  expect((await numbersInBooks())[0]).toBe(number);
});

it.each<[string, () => Promise<unknown>, string]>([
  [
    'the queue is full',
    () => {
      const waiting = Array.from({ length: 300 }, (_, n) => ({ displayInvoiceNumber: `S${n}` }));
      return till.database.sell.bulkAdd(waiting);
    },
    'You reached the maximum allowed offline sales, try to reconnect to complete your sale',
  ],
  [
    'the product is out of stock',
    () =>
      till.database.offlineProductVariants.where({ sku: '1001' }).modify((variant) => {
        for (const row of variant.productVariantToStockLocations) row.quantity = 0;
      }),
    'Out of stock: “{{name}}”. Remove it to go on.',
  ],
  [
    'the device is full',
    () => {
      expectInConsole('The latest cart changes are not in the database.');
      expectInConsole('Test data could not be written to the database.', 'QuotaExceededError');
      const full = new DOMException('The disk is full.', 'QuotaExceededError');
      put.mockImplementation(() => {
        throw full;
      });
      return Promise.resolve();
    },
    'This device is out of storage. Free up space to go on.',
  ],
])(
  'tells the cashier before the customer pays why a sale can’t be made offline: %s',
  async (_, prepare, message) => {
    expectInConsole('The sale can’t be made offline.');
    till = await openOfflineTill();
    await till.device.callDevSwitch('settings', { 'sell.on.quantity.lt.zero': '0' });
    await till.restart();
    await till.add('1001');
    await prepare();
    setOnline(false);
    const before = await queued(till);
    expect(await pay(till)).toBeUndefined();
    expect(refusal.mock.lastCall?.[0]).toBe(message);
    expect([await queued(till), TestBed.inject(SaleCartService).isEmpty()]).toEqual([before, false]);
  },
);

it('never gives an offline sale an invoice number that is already in use', async () => {
  // The invoice number contains the date. Freeze the date, so that the test also passes at midnight.
  vi.useFakeTimers({ toFake: ['Date'] });
  till = await openOfflineTill();
  const day = new Date();
  const today = [day.getFullYear(), day.getMonth() + 1, day.getDate()].map((part) =>
    String(part).padStart(2, '0'),
  );
  const taken = `S6${today.join('')}-1-6-941`;
  await till.database.sell.add({ displayInvoiceNumber: taken });
  await till.database.config.put({ key: 'invoiceIncrementalNumber', value: 940 });
  TestBed.inject(LastNumbersService).syncInvoiceCount();
  await till.device.until(() => expect(till.device.requests).toContain('/api/payments/last-number'));

  await till.add('1001');
  setOnline(false);
  expect((await pay(till))?.invoiceNumber).toBe(taken.replace(/941$/, '942'));
  expect(await till.database.sell.get(taken)).toEqual({ displayInvoiceNumber: taken });
});

async function numbersInBooks(): Promise<string[]> {
  const token = await identityToken(till.device.address, 'manager@example.com');
  const answer = await fetch(`${till.device.address}/api/orders/invoices`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  const { result } = (await answer.json()) as { result: { invoiceNumber: string }[] };
  return result.map(({ invoiceNumber }) => invoiceNumber);
}

/** Returns "Cola" as an extra for a burger. Each burger gets two colas. */
async function colaWithBurger(): Promise<ExtraEntry> {
  const { VariantExtraLocations: offers = [] } = await scan('6001', 1);
  const extra = offers.find(({ Extra }) => Extra?.name === 'Cola')?.Extra;
  if (!extra) throw new Error('The demo shop offers no extra "Cola" for the burger.');
  return { id: extra.id, name: extra.name, price: 2.5, quantity: 2, extra };
}
