/*
 * Makes the same sale twice, first with a network and then without one, and expects both receipts
 * to agree. `openTill` prepares the goods and waits for the device to load them, `pay` turns the
 * cart into a request and returns the answer, and `printedOf` removes what may differ between the
 * two. Afterwards the queued sale is uploaded, and the stock on the device is compared with that
 * of the back end. The spies on `OfflineSalesService` are shared by `pay` and the test, so they
 * have to be cleared between the two sales.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DiscountType, PaymentMethodType } from '../../core/app-constants';
import { LocalKey } from '../../core/storage-keys';
import { buildSaleRequest } from '../../payment/request/build-sale-request';
import { SaleFactsService } from '../../payment/request/sale-facts-service';
import type { SaleAnswer } from '../../payment/request/sale-request';
import { SalePaymentService } from '../../payment/sale-payment-service';
import { newer, older, TestTill } from '../../payment/test-till';
import { RegisterService } from '../../registers/register-service';
import type { ExtraEntry } from '../../sale/cart/cart-line';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import type { OfflineECard, ProductVariant, VariantTrack } from '../catalogue/variant-types';
import { VariantCacheService } from '../catalogue/variant-cache-service';
import { OfflineSalesService } from './offline-sales-service';
import { OfflineUploadService } from './offline-upload-service';

let till: TestTill;
const sold = vi.spyOn(OfflineSalesService.prototype, 'followOnlineSale');
const stored = vi.spyOn(OfflineSalesService.prototype, 'takeOver');
const isOnline = vi.spyOn(navigator, 'onLine', 'get');

beforeEach(() => {
  // Forgets the recorded calls but leaves the spies in place, so `pay` can't pick up an answer
  // from an earlier test.
  vi.clearAllMocks();
  // A test that fails halfway may have left the browser offline, so every test starts online
  // again.
  isOnline.mockReturnValue(true);
});
afterEach(() => till.close());

/** A till with the shop's goods on it, that may sell without a network. */
async function openTill(seller = older): Promise<void> {
  till = await TestTill.open(seller);
  await till.device.dev('settings', { 'sell.on.price.lt.cost': '1' });
  await till.device.dev('product', { sku: '4001', quantity: 100 });
  localStorage.setItem(LocalKey.offlineMode, 'true');
  TestBed.inject(VariantCacheService).loadProductVariants();
  // The cursor in `config` shows that the products have been loaded. Without this wait, a sale
  // could start before the device knows the goods and their stock.
  await till.device.until(async () => {
    const cursor = await till.database.config.get('ProductApiConfig');
    expect(cursor?.value).toContain('updatedAt');
  });
}

function setOnline(online: boolean): void {
  // The getter has to change before the event is sent, because a listener may read
  // `navigator.onLine` as soon as it runs.
  isOnline.mockReturnValue(online);
  window.dispatchEvent(new Event(online ? 'online' : 'offline'));
}

/** Taps on Pay for the cart, and gives what the receipt prints. What is `owed` becomes a customer's debt. */
async function pay(owed = 0): Promise<SaleAnswer | undefined> {
  const sale = await TestBed.inject(SaleCartService).snapshot();
  const PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
  // A debt needs a known customer, since `validateOfflineSale` rejects an unpaid rest without one.
  // For a total of 150 with 10 owed, the cash payment is 140 and the customer is set.
  const request = buildSaleRequest(sale, {
    ...(await TestBed.inject(SaleFactsService).get()),
    customer: owed > 0 ? { id: 4, name: 'خالد العتيبي', vatNumber: '310000000004003' } : null,
    dateOfSupply: '2030-01-31',
    payments: [{ PaymentMethod, amount: sale.totals.total - owed }],
    change: 0,
  });
  await TestBed.inject(SalePaymentService).pay(request, { share: 0 });
  // Prefers the last call recorded on `sold`, and only without one uses the latest settled result
  // of `stored`. A call left over from an earlier sale would therefore hide the answer of the
  // current one.
  return sold.mock.lastCall?.[1] ?? stored.mock.settledResults.at(-1)?.value;
}

async function upload(): Promise<void> {
  await TestBed.inject(OfflineUploadService).start();
  await till.device.until(async () => expect(await queued()).toBe(0));
}

/**
 * Adds up both queues, because the sales for the older API wait in `sell` and those for the newer
 * API in `sales`.
 */
const queued = async () => (await till.database.sell.count()) + (await till.database.sales.count());

/** What differs between two sales of the same goods, and what no receipt prints. */
const own = new Set([
  ...['id', 'createdAt', 'completeDate', 'completedAt', 'paymentDueDate', 'date', 'formattedDate'],
  ...['invoiceNumber', 'displayInvoiceNumber', 'orderNumber', 'paymentNumber', 'displayPaymentNumber'],
  ...['availableLocationQuantity', 'oldCost', 'newCost', 'packCost', 'cost', 'isOfflineFirst', 'invoiceId'],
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
    'batches',
    'serials',
    'logoUrl',
  ],
]);
/**
 * The replacer drops the keys in `own` at every depth, not only at the top. A missing answer makes
 * `JSON.parse` throw, so two missing receipts can't pass as equal.
 */
const printedOf = (answer: SaleAnswer | undefined) =>
  JSON.parse(
    JSON.stringify(answer?.invoice, (key, value: unknown) => (own.has(key) ? undefined : value)),
  ) as object;

it.each([older, newer])('a sale made offline is the same as one made online: $email', async (seller) => {
  await openTill(seller);
  // Runs once before each payment, so that both carts hold the same goods, extra and discount.
  const fill = async () => {
    for (const [sku, quantity] of [
      ['1001', 2],
      ['4006', 2],
      ['7003', 1],
      ['5001', 1],
      ['5101', 2],
      ['8001', 1],
    ] as const)
      expect(await till.add(sku, quantity), sku).toBe(true);
    await till.add('6001', 2, [await colaWithBurger()]);
    await TestBed.inject(SaleCartService).setGeneralDiscount({ type: DiscountType.PERCENTAGE, amount: 10 });
  };
  await fill();
  const { total } = TestBed.inject(SaleCartService).totals();
  const online = await pay(10);
  // Without this, the second `pay` would return the online answer again and the receipt would be
  // compared with itself.
  sold.mockClear();
  await fill();
  setOnline(false);
  const offline = await pay(10);
  expect(offline?.number).toMatch(seller === older ? /^S6\d{8}-1-6-2$/ : /^S\d{8}-[0-9A-F]+-2$/);
  // The online receipt is the reference: the offline one must have all its remaining fields, but
  // may have more.
  expect(printedOf(offline)).toMatchObject(printedOf(online));
  // One sale waits in a queue and no `payment/` record is left beside it, so the same sale isn't
  // kept in two places.
  expect([await queued(), await till.database.config.where('key').startsWith('payment/').count()]).toEqual([
    1, 0,
  ]);

  setOnline(true);
  await upload();
  // Packs and composite products lower the stock of the goods inside them. The list therefore
  // includes 4001 and 6401, which the cart never adds by themselves.
  for (const sku of ['1001', '4001', '6401', '5001', '5101', '8001'])
    expect(await stockOnDevice(sku, seller), sku).toEqual(await stockAtBackEnd(sku, seller));
  const { Cash: cash, ...others } = await till.books();
  // Each sale leaves 10 unpaid. With a total of 150, the two sales bring in 280 in cash and leave
  // 20 owed.
  expect([cash, others]).toEqual([2 * (total - 10), { sales: 2, owed: 20 }]);
});

/** Units, or the serial numbers, batches and codes that they are. */
function stockOf(
  row?: { readonly quantity: number },
  tracks: readonly VariantTrack[] = [],
  codes: readonly OfflineECard[] = [],
): unknown {
  // The device deletes used-up tracks, so empty ones are left out on both sides before comparing.
  const left = tracks
    .filter(({ quantity }) => quantity > 0)
    .map(({ trackNo, quantity }) => [trackNo, quantity]);
  const unsold = codes.filter(({ isSold }) => !isSold).map(({ code }) => code);
  // Unsold codes replace the quantity, because `subtractFromStock` leaves the quantity of digital
  // products unchanged. Without such codes, a quantity of 5 with tracks A (2) and B (0) gives `[5,
  // ['A', 2]]`.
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
  // Relies on the first row being the one for the requested stock location, while the device's
  // rows are searched by their id.
  return stockOf(rows[0], rows[0]?.VariantToTracks, Ecards);
}

async function scan(sku: string, stockLocationId: number): Promise<ProductVariant> {
  const answer = TestBed.inject(RegisterService).getVariantByScannerCode(sku, stockLocationId);
  return (await firstValueFrom(answer)) as ProductVariant;
}

/** Two with each. */
async function colaWithBurger(): Promise<ExtraEntry> {
  const { VariantExtraLocations: offers = [] } = await scan('6001', 1);
  const extra = offers.find(({ Extra }) => Extra?.name === 'Cola')?.Extra;
  // Stops here, as a burger without its extra could still give two matching receipts and leave
  // extras untested.
  if (!extra) throw new Error('The burger comes without cola.');
  return { id: extra.id, name: extra.name, price: 2.5, quantity: 2, extra };
}
