import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { identityToken } from '../../../back-end/demo-client';
import { DiscountType, PaymentMethodType } from '../../core/app-constants';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { buildSaleRequest } from '../request/build-sale-request';
import { SaleFactsService } from '../request/sale-facts-service';
import { SalePaymentService } from '../sale-payment-service';
import { newer, older, TestTill } from '../test-till';
import { ReceiptDocuments, type StoredInvoice } from '../../receipts/receipt-documents';
import { RegisterService } from '../../registers/register-service';
import { InactiveTabService } from '../../registers/selling-session/inactive-tab-service';
import type { ExtraEntry } from '../../sale/cart/cart-line';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import type { OfflineECard, ProductVariant, VariantTrack } from '../../products/variant-types';
import { VariantCacheService } from '../../offline/catalogue/variants/variant-cache-service';
import { LastNumbersService } from './last-numbers-service';
import { OfflineUploadService } from '../../offline/sales/offline-upload-service';
import { waitingSales } from '../../offline/sales/waiting-sales';

vi.setConfig({ testTimeout: 60_000 });

let till: TestTill;
const refusal = vi.spyOn(MessageService.prototype, 'error');
const isOnline = vi.spyOn(navigator, 'onLine', 'get');
const put = vi.spyOn(IDBObjectStore.prototype, 'put');

beforeEach(() => {
  vi.clearAllMocks();
  isOnline.mockReturnValue(true);
});
afterEach(() => {
  vi.useRealTimers();
  put.mockReset();
  return till.close();
});

/** Opens a till that has stored the shop's products and may sell without a network. */
async function openTill(seller = older): Promise<void> {
  till = await TestTill.open(seller);
  await till.device.dev('settings', { 'sell.on.price.lt.cost': '1' });
  await till.device.dev('product', { sku: '4001', quantity: 100 });
  TestBed.inject(OnlineOfflineService).setOfflineMode(true);
  await TestBed.inject(ReceiptDocuments).prepare();
  TestBed.inject(VariantCacheService).loadProductVariants();
  await till.device.until(async () => {
    const cursor = await till.database.config.get('ProductApiConfig');
    expect(cursor?.value).toMatch(/"updatedAt":"/);
  });
}

function setOnline(online: boolean): void {
  isOnline.mockReturnValue(online);
  window.dispatchEvent(new Event(online ? 'online' : 'offline'));
}

/**
 * Taps on Pay for the cart, and returns the invoice that the receipt shows. The customer doesn't pay the amount `owed`.
 */
async function pay(owed = 0): Promise<StoredInvoice | undefined> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  const request = buildSaleRequest(sale, {
    ...(await TestBed.inject(SaleFactsService).get()),
    customer: owed > 0 ? { id: 4, name: 'خالد العتيبي', vatNumber: '310000000004003' } : null,
    dateOfSupply: '2030-01-31',
    payments: [{ PaymentMethod, amount: sale.totals.total - owed }],
    change: 0,
  });
  await TestBed.inject(SalePaymentService).pay(request, { share: 0 });
  return till.receipts.at(-1);
}

async function upload(): Promise<void> {
  await till.device.until(async () => {
    await TestBed.inject(OfflineUploadService).start();
    expect(await queued()).toBe(0);
  });
}

const queued = async () => (await till.database.sell.count()) + (await till.database.sales.count());

/** The fields that differ between two sales of the same products, or that no receipt shows. */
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

/** Adds one product of every kind to the cart, with a discount on the whole cart. */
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

it.each([older, newer])('prints and stores an offline sale like an online one: $email', async (seller) => {
  await openTill(seller);
  await fill();
  const { total } = TestBed.inject(SaleCartService).totals();
  const online = await pay(10);
  await fill();
  setOnline(false);
  const offline = await pay(10);
  expect(String(offline?.invoiceNumber)).toMatch(
    seller === older ? /^S6\d{8}-1-6-\d+$/ : /^S\d{8}-[0-9A-F]+-\d+$/,
  );
  expect(printedOf(offline)).toMatchObject(printedOf(online));
  const [tickets, offlineTickets] = till.tickets;
  expect(tickets?.length).toBeGreaterThan(0);
  expect(offlineTickets).toEqual(tickets);
  const noted = (prefix: string) => till.database.config.where('key').startsWith(prefix).count();
  // Both receipts still have to be printed.
  expect([await queued(), await noted('payment/'), await noted('paper/')]).toEqual([1, 0, 2]);

  setOnline(true);
  await upload();
  for (const sku of ['1001', '4001', '6401', '5001', '5101', '8001'])
    expect(await stockOnDevice(sku, seller), sku).toEqual(await stockAtBackEnd(sku, seller));
  const { Cash: cash, ...others } = await till.books();
  expect([cash, others]).toEqual([2 * (total - 10), { sales: 2, owed: 20 }]);
});

it('sells products offline that the device hasn’t stored yet, even after a restart', async () => {
  await openTill();
  await till.device.dev('settings', { 'sell.on.quantity.lt.zero': '0' });
  await till.restart();
  // Use a set without packages. The cart doesn't know what a package in a set contains, only the stored products do.
  const set = '7001';
  await fill(set);
  const online = await pay();
  await fill(set);
  await till.device.dev('lose-sale-answers', { next: 99 });
  await pay();
  await till.restart();
  await till.database.offlineProductVariants.clear();
  setOnline(false);
  await till.device.until(() => expect(till.receipts).toHaveLength(2));
  expect(printedOf(till.receipts[1])).toMatchObject(printedOf(online));

  await fill(set);
  expect(printedOf(await pay())).toMatchObject(printedOf(online));
});

it('sells offline in the register’s new shift, even if another device has opened that shift', async () => {
  await openTill();
  TestBed.inject(InactiveTabService);
  const { user } = await TestBed.inject(SaleFactsService).get();
  setOnline(false);
  await till.books();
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
  await pay();
  expect(await till.database.sell.toArray()).toEqual([expect.objectContaining({ shiftId })]);
});

it('finishes a sale offline if its answer was lost, and keeps the printed number in the back end', async () => {
  await openTill();
  await till.add('1001');
  // Lose many answers, because the browser itself retries a failed request on each of its connections.
  await till.device.dev('lose-sale-answers', { next: 99 });
  await pay();
  expect(till.receipts).toEqual([]);
  setOnline(false);
  await till.device.until(() => expect(till.receipts).toHaveLength(1));
  const number = String(till.receipts[0]?.invoiceNumber);
  expect([number, TestBed.inject(SaleCartService).isEmpty()]).toEqual([expect.stringMatching(/^S6/), true]);

  await till.device.dev('lose-sale-answers', { next: 0 });
  setOnline(true);
  await upload();
  expect(await till.books()).toEqual({ sales: 1, Cash: 34.5 });
  expect((await numbersInBooks())[0]).toBe(number);
});

it.each([older, newer])(
  'queues an unanswered sale when the cashier leaves the register, and uploads it after the shift: $email',
  async (seller) => {
    await openTill(seller);
    await till.add('1001');
    const { total } = TestBed.inject(SaleCartService).totals();
    till.device.beforeRequest = (path) =>
      path.endsWith('/sell') ? Promise.reject(new Error('Not sent.')) : undefined;
    await pay();
    await till.device.dev('refuse-uploads', { every: 1 });
    await TestBed.inject(SalePaymentService).leaveAll();
    const waiting = () => firstValueFrom(waitingSales(seller.registerId));
    await till.device.until(async () => expect(await waiting()).toHaveLength(1));
    const number = String(till.receipts.at(-1)?.invoiceNumber);
    expect(await waiting()).toEqual([{ number, amount: total }]);

    expect(await till.books()).toEqual({ sales: 0 });
    await till.device.dev('refuse-uploads', { every: 0 });
    await upload();
    expect(await waiting()).toEqual([]);
  },
);

it('subtracts sold products from the stock once, even if a sync brings the new stock before the answer', async () => {
  await openTill();
  await till.add('1001');
  await till.device.dev('lose-sale-answers', { next: 99 });
  await pay();
  // Wait until the next second, because the back end's timestamps are in whole seconds.
  await new Promise((resolve) => setTimeout(resolve, 1_100));
  TestBed.inject(VariantCacheService).loadProductVariants();
  const isInStep = async () =>
    expect(await stockOnDevice('1001', older)).toEqual(await stockAtBackEnd('1001', older));
  await till.device.until(isInStep);

  await till.device.dev('lose-sale-answers', { next: 0 });
  await till.device.until(async () => {
    const last = await till.database.config.get('invoiceIncrementalNumber');
    expect(String(till.receipts[0]?.invoiceNumber)).toMatch(new RegExp(`-${String(last?.value)}$`));
  });
  await isInStep();
});

it.each([
  { family: 'older', seller: older, path: '/api/pos-service/invoices' },
  { family: 'newer', seller: newer, path: '/api/vostane/invoices/sync' },
])('syncs the stock without the unsent sales if the upload fails: $family', async ({ seller, path }) => {
  await openTill(seller);
  await till.add('4006', 2);
  setOnline(false);
  await pay();
  await till.device.dev('product', { sku: '4001', quantity: 500 });
  const unitsOnDevice = async () => ((await stockOnDevice('4001', seller)) as number[])[0];
  const unitsInPacks = 100 - Number(await unitsOnDevice());
  expect(unitsInPacks).toBeGreaterThan(2);

  await till.device.dev('status', { path, status: 403 });
  setOnline(true);
  TestBed.inject(VariantCacheService).loadProductVariants();
  await till.device.until(async () => expect(await unitsOnDevice()).toBe(500 - unitsInPacks));

  // The back end accepts the upload now, but its answer doesn't reach the device.
  await till.device.dev('status', { path });
  let isLost = false;
  till.device.beforeAnswer = (asked) => {
    if (asked !== path || isLost) return;
    isLost = true;
    throw new Error('Lost.');
  };
  await till.device.until(async () => {
    expect([isLost, await queued()]).toEqual([true, 0]);
    expect(await stockOnDevice('4001', seller)).toEqual(await stockAtBackEnd('4001', seller));
  });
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
    'not_enough_qty',
  ],
  [
    'the device is full',
    () => {
      const full = new DOMException('The disk is full.', 'QuotaExceededError');
      put.mockImplementation(() => {
        throw full;
      });
      return Promise.resolve();
    },
    'This device is out of storage. Free up space to go on.',
  ],
])('tells the cashier before any money moves that %s', async (_, prepare, message) => {
  await openTill();
  await till.device.dev('settings', { 'sell.on.quantity.lt.zero': '0' });
  await till.restart();
  await till.add('1001');
  await prepare();
  setOnline(false);
  const before = await queued();
  expect(await pay()).toBeUndefined();
  expect(refusal.mock.lastCall?.[0]).toBe(message);
  expect([await queued(), TestBed.inject(SaleCartService).isEmpty()]).toEqual([before, false]);
});

it('never reuses the number of a queued sale, and never lowers the counter', async () => {
  // Freeze the date, because it is a part of the invoice number.
  vi.useFakeTimers({ toFake: ['Date'] });
  await openTill();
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
  expect((await pay())?.invoiceNumber).toBe(taken.replace(/941$/, '942'));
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

/** Returns the stock as the number of units with any serial numbers and batches, or as the unsold gift card codes. */
function stockOf(
  row?: { readonly quantity: number },
  tracks: readonly VariantTrack[] = [],
  codes: readonly OfflineECard[] = [],
): unknown {
  const left = tracks
    .filter(({ quantity }) => quantity > 0)
    .map(({ trackNo, quantity }) => [trackNo, quantity]);
  const unsold = codes.filter(({ isSold }) => !isSold).map(({ code }) => code);
  return unsold.length > 0 ? unsold : [row?.quantity, ...left];
}

async function stockOnDevice(sku: string, { stockLocationId }: typeof older): Promise<unknown> {
  const variant = await till.database.offlineProductVariants.where({ sku }).first();
  const row = variant?.productVariantToStockLocations.find(
    (place) => place.stockLocationId === stockLocationId,
  );
  return stockOf(row, row?.variantToTracks, variant?.ecards);
}

async function stockAtBackEnd(sku: string, { stockLocationId }: typeof older): Promise<unknown> {
  const { ProductVariantToStockLocations: rows, Ecards } = await scan(sku, stockLocationId);
  return stockOf(rows[0], rows[0]?.VariantToTracks, Ecards);
}

async function scan(sku: string, stockLocationId: number): Promise<ProductVariant> {
  const answer = TestBed.inject(RegisterService).getVariantByScannerCode(sku, stockLocationId);
  return (await firstValueFrom(answer)) as ProductVariant;
}

/** Returns cola as an extra: two with each burger. */
async function colaWithBurger(): Promise<ExtraEntry> {
  const { VariantExtraLocations: offers = [] } = await scan('6001', 1);
  const extra = offers.find(({ Extra }) => Extra?.name === 'Cola')?.Extra;
  if (!extra) throw new Error('The burger comes without cola.');
  return { id: extra.id, name: extra.name, price: 2.5, quantity: 2, extra };
}
