import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { eventually } from '../../core/timing/eventually';
import { productVariant } from '../../offline/catalogue/variants/variant-test-data';
import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { openTestShop } from '../open-test-shop';
import { ProductSearch } from './product-search';

let search: ProductSearch;
let server: HttpTestingController;
const soldSkus = () =>
  TestBed.inject(SaleCartService)
    .lines()
    .map(({ sku }) => sku);
const shownIds = () => search.results().map(({ id }) => id);

const searchFor = (query: string, offset = 0) =>
  server.expectOne(({ url }) => url.includes(`variants?query=${query}&limit=15&offset=${offset}`));
const scanOf = (code: string) => server.expectOne(({ url }) => url.endsWith(`/scanner/${code}`));
const page = (from: number, length: number): ProductVariant[] =>
  Array.from({ length }, (_, index) => productVariant(from + index));

beforeEach(async () => {
  await openTestShop('product-search', ProductSearch);
  search = TestBed.inject(ProductSearch);
  server = TestBed.inject(HttpTestingController);
});

it('shows what the latest text finds, and pages on in it', async () => {
  search.type('te');
  void search.search();
  const older = searchFor('te');
  search.type('tea');
  void search.search();
  expect(older.cancelled).toBe(true);
  searchFor('tea').flush(page(100, 15));
  await eventually(() => expect(search.hasMore()).toBe(true));

  // A product was added meanwhile, and moved one over to the next page.
  const more = search.loadMore();
  searchFor('tea', 15).flush(page(114, 3));
  await more;
  expect(shownIds()).toEqual(page(100, 17).map(({ id }) => id));
  expect(search.hasMore()).toBe(false);

  search.type('teapot');
  void search.search();
  searchFor('teapot').flush(null, { status: 503, statusText: 'No' });
  await eventually(() => expect(search.status()).toBe('failed'));
});

it('sells every code that a scanner types, however late the answers come', async () => {
  search.type('101');
  void search.submit();
  void search.submit();
  const first = scanOf('101');
  search.type('102');
  void search.submit();
  scanOf('102').flush(productVariant(102));
  await eventually(() => expect(soldSkus()).toEqual(['102']));
  expect(search.text()).toBe('');

  search.type('10');
  first.flush(productVariant(101));
  await eventually(() => expect(soldSkus()).toEqual(['101', '102']));
  expect(search.text()).toBe('10');
});

it('takes a number behind a name for the code of a product with that name', async () => {
  search.type('Tea 12');
  void search.search();
  searchFor('12').flush([productVariant(12, { name: 'Pencil' })]);
  await eventually(() => expect(shownIds()).toEqual([12]));

  search.type('pen ١٢');
  void search.search();
  searchFor('12').flush([productVariant(12, { name: 'Pencil' })]);
  await eventually(() => expect(soldSkus()).toEqual(['12']));
  expect(search.text()).toBe('');
});

it('repeats what has failed when the network comes or goes, so that no scan is lost', async () => {
  search.type('101');
  void search.submit();
  for (const request of [scanOf('101'), searchFor('101')])
    request.flush(null, { status: 503, statusText: 'No' });
  await eventually(() => expect(search.status()).toBe('failed'));

  window.dispatchEvent(new Event('online'));
  scanOf('101').flush(productVariant(101));
  await eventually(() => expect(soldSkus()).toEqual(['101']));
  expect(search.text()).toBe('');
});
