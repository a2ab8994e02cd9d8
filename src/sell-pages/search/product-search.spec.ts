/*
 * Runs `ProductSearch` against a simulated back end and checks what ends up in the results, the
 * cart and the list of missed products. The tests type, search or submit, then answer the open
 * requests by hand, so the order of the `flush` calls decides which answer arrives first. Answers
 * are processed asynchronously, which is why most checks wait with `eventually`.
 */
import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { TrackType, VariantType } from '../../core/app-constants';
import { expectInConsole } from '../../core/console.testing';
import { eventually } from '../../core/timing/eventually.testing';
import { LocalDatabase } from '../../offline/database/local-database';
import { offlineVariant, productVariant } from '../../products/variant-data.testing';
import type { ProductVariant } from '../../products/variant-types';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { openTestShop } from '../open-shop.testing';
import { ProductSearch } from './product-search';

let search: ProductSearch;
let server: HttpTestingController;
/**
 * The newest line comes first: adding 102 and then 101 gives `['101', '102']`.
 */
const soldSkus = () =>
  TestBed.inject(SaleCartService)
    .lines()
    .map(({ sku }) => sku);
const shownIds = () => search.results().map(({ id }) => id);

/**
 * Fails unless exactly one request matches. The query must be written as it appears in the URL,
 * for example `Tea%2012`.
 */
const searchFor = (query: string, offset = 0) =>
  server.expectOne(({ url }) => url.includes(`variants?query=${query}&limit=15&offset=${offset}`));
const scanOf = (code: string) => server.expectOne(({ url }) => url.endsWith(`/scanner/${code}`));
/**
 * Numbers the products consecutively: `page(100, 15)` has the ids 100 to 114.
 */
const page = (from: number, length: number): ProductVariant[] =>
  Array.from({ length }, (_, index) => productVariant(from + index));

beforeEach(async () => {
  await openTestShop('product-search', ProductSearch);
  search = TestBed.inject(ProductSearch);
  server = TestBed.inject(HttpTestingController);
});

it('lists all products that match the latest search text, without duplicates', async () => {
  expectInConsole('A look-up failed in the back end or on the device.');
  search.type('te');
  search.search();
  // Left unanswered, so that the next `type` has a running request to cancel.
  const older = searchFor('te');
  search.type('tea');
  search.search();
  expect(older.cancelled).toBe(true);
  searchFor('tea').flush(page(100, 15));
  await eventually(() => expect(search.hasMore()).toBe(true));

  // The search must not list a product twice. Here, a new product was created after the first page of results was
  // loaded. All other products moved down by one position, so the second page begins with the last product of the first
  // page.
  const more = search.loadMore();
  // Brings 114, 115 and 116. 114 is already listed, so 17 products remain, from 100 to 116. Three
  // products don't fill a page of 15, so there are no more to load.
  searchFor('tea', 15).flush(page(114, 3));
  await more;
  expect(shownIds()).toEqual(page(100, 17).map(({ id }) => id));
  expect(search.hasMore()).toBe(false);

  search.type('teapot');
  search.search();
  searchFor('teapot').flush(null, { status: 503, statusText: 'No' });
  await eventually(() => expect(search.status()).toBe('failed'));

  search.type('628');
  search.search();
  // The exact barcode decides, not the position: 1628 comes first but merely contains the code.
  searchFor('628').flush([productVariant(1628), productVariant(12, { barCode: '628' })]);
  await eventually(() => expect(soldSkus()).toEqual(['12']));
});

// Unencoded, `&` would end the parameter, `%` could start an escape sequence, and `+` would be
// read as a space.
it.each(['A&B/1 x', '50%', '+', 'تمر'])('sends the search text "%s" to the back end unchanged', (text) => {
  search.type(text);
  search.search();
  const { request } = server.expectOne(({ url }) => url.includes('variants?'));
  expect(new URL(request.urlWithParams, 'http://till').searchParams.get('query')).toBe(text);
});

it('adds the product of every scanned code, even if the back end answers late', async () => {
  search.type('101');
  search.submit(search.text());
  // The second Enter without new input must not look up the code again; `scanOf` would fail on two
  // requests.
  search.submit(search.text());
  const first = scanOf('101');
  search.type('102');
  search.submit(search.text());
  scanOf('102').flush(productVariant(102));
  await eventually(() => expect(soldSkus()).toEqual(['102']));
  expect(search.text()).toBe('');

  // The late answer for 101 must not clear this text, because it belongs to a newer search.
  search.type('10');
  first.flush(productVariant(101));
  await eventually(() => expect(soldSkus()).toEqual(['101', '102']));
  expect(search.text()).toBe('10');
});

it('a search for "pen 12" finds the product with the SKU 12 only if its name contains "pen"', async () => {
  const pencil = productVariant(12, { name: 'Pencil' });
  search.type('Tea 12');
  search.search();
  // One text leads to three requests: the whole text, the code and the name. "Pencil" doesn't
  // contain "Tea", so the products found by name are listed instead.
  searchFor('Tea%2012').flush([]);
  searchFor('12').flush([pencil]);
  searchFor('Tea').flush(page(100, 2));
  await eventually(() => expect(shownIds()).toEqual([100, 101]));

  // The whole text is sent with its Arabic-Indic digits, but the code is looked up as 12.
  search.type('pen ١٢');
  search.search();
  searchFor(encodeURIComponent('pen ١٢')).flush([]);
  searchFor('12').flush([pencil]);
  await eventually(() => expect(soldSkus()).toEqual(['12']));
  expect(search.text()).toBe('');
});

it('if the back end fails, looks up scanned products on the device, and reports the ones that can’t be added', async () => {
  expectInConsole('A look-up failed in the back end or on the device.');
  const { offlineProductVariants: variants } = await LocalDatabase.getDB();
  await variants.bulkPut([
    offlineVariant(101),
    offlineVariant(103, { trackType: TrackType.SERIAL }),
    offlineVariant(104, { type: VariantType.Package, sku: '101', barCode: '104' }),
  ]);
  const started = TestBed.inject(PendingProducts);
  for (const code of ['101', '103', '104', '102']) {
    search.type(code);
    search.submit(search.text());
  }
  const failure = { status: 503, statusText: 'No' };
  // Each `type` cancels the previous text search but not the look-up by code, so 102 is the one
  // text search left to answer.
  for (const request of [scanOf('101'), scanOf('103'), scanOf('104'), scanOf('102'), searchFor('102')])
    request.flush(null, failure);
  await eventually(() => expect(soldSkus()).toEqual(['101']));
  await eventually(() => expect(search.status()).toBe('failed'));
  // Only 101 can be added to the cart. The others can't:
  // 102: not stored on the device
  // 103: the device doesn't know which serial numbers are in stock
  // 104: a pack with unknown contents. 101 has the same SKU, but must not be added instead.
  expect(
    started
      .missedProducts()
      .map(({ name }) => name)
      .toSorted(),
  ).toEqual(['102', '103', '104']);

  search.type('Variant');
  search.search();
  searchFor('Variant').flush(null, failure);
  await eventually(() => expect(shownIds()).toEqual([101]));

  // Being online again must not repeat the look-up of a code that was already reported as missed.
  window.dispatchEvent(new Event('online'));
  expect(server.match(({ url }) => url.includes('102'))).toEqual([]);
});

it('a payment starts only after all scanned products have been found and added to the cart', async () => {
  const started = TestBed.inject(PendingProducts);
  search.type('101');
  search.submit(search.text());
  // Typed without Enter, so its request is sent after the typing pause. The payment has to wait
  // for it as well.
  search.type('102');
  const isComplete = started.whenAllAdded();
  scanOf('101').flush(productVariant(101));
  (await eventually(() => searchFor('102'))).flush([productVariant(102)]);
  expect(await isComplete).toBe(true);
  expect(soldSkus()).toEqual(['102', '101']);

  search.type('103');
  search.submit(search.text());
  const isMissing = started.whenAllAdded();
  // An answer without a SKU doesn't count as a product.
  scanOf('103').flush({});
  searchFor('103').flush([]);
  expect(await isMissing).toBe(false);
  // A missed product holds up one payment attempt; the next call no longer reports it.
  expect(await started.whenAllAdded()).toBe(true);
});

it('does not add a product to the next customer’s cart if it was scanned for the previous customer', async () => {
  search.type('101');
  search.submit(search.text());
  // The search passes on the cart it started with, so the late product is reported as missed under
  // its own name.
  TestBed.inject(SaleCartService).clear();
  scanOf('101').flush(productVariant(101));
  await eventually(() =>
    expect(TestBed.inject(PendingProducts).missedProducts()).toMatchObject([{ name: 'Variant 101' }]),
  );
  expect(soldSkus()).toEqual([]);
});

it('a scan removes the search results but still adds a product whose code was typed before, and the end of a sale closes the search', async () => {
  search.type('101');
  // Swaps the cancel signal without emitting it, so the search for 101 runs on although the field
  // is empty.
  search.clearForScan();
  expect(search.text()).toBe('');
  (await eventually(() => searchFor('101'))).flush([productVariant(101)]);
  await eventually(() => expect(soldSkus()).toEqual(['101']));

  search.type('tea');
  search.clearForScan();
  (await eventually(() => searchFor('tea'))).flush(page(100, 2));
  // Waits until the search for "tea" has ended; otherwise the empty list would prove nothing.
  await TestBed.inject(PendingProducts).whenAllAdded();
  expect(shownIds()).toEqual([]);

  search.isOpen.set(true);
  search.type('tea');
  // Lets the current sale id be emitted and skipped first, so that the id after `clear` counts as
  // a change and closes the search.
  TestBed.tick();
  TestBed.inject(SaleCartService).clear();
  TestBed.tick();
  expect([search.isOpen(), search.text()]).toEqual([false, '']);
});
