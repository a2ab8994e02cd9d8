/*
 * Checks over HTTP how devices find products and keep their own copy of products and promotions.
 * One back end is started for all tests and is reset before each one, so a test may freely change
 * stock, prices and page size through the `/api/dev` URLs. `readAll` follows `nextToken` from page
 * to page. The copy tests note the time first, then change data and ask the `change-set` URLs what
 * has happened since.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startTestBackEnd, type TestClient } from '../client.testing';

/**
 * The answer of a location's search and scanner URLs. Its stock rows are under a name with a
 * capital P, whereas `SyncedAnswer` has the same name with a small p.
 */
interface VariantAnswer {
  id: number;
  sku: string;
  price: number;
  ProductVariantToStockLocations: {
    stockLocationId: number;
    quantity: number;
    retailPrice: number;
    cost: number;
  }[];
}
interface SyncedAnswer {
  id: number;
  sku: string;
  productVariantToStockLocations: { stockLocationId: number; quantity: number; retailPrice: number }[];
}

const copy = '/api/pos-service/products/variants';
let manager: TestClient;
beforeAll(async () => {
  manager = await startTestBackEnd();
});
beforeEach(() => manager.ask('POST', '/api/dev/reset'));
afterAll(() => manager.backEnd.close());

/**
 * Reads a list page by page. `between` is called after the first page, so that a test can change the data while the
 * list is being read.
 */
async function readAll<T>(path: string, body: object, between?: () => Promise<unknown>): Promise<T[]> {
  const rows: T[] = [];
  let nextToken: unknown;
  do {
    const page = await manager.ask('POST', path, { ...body, nextToken });
    rows.push(...(page.data as T[]));
    // `nextToken` still holds the token that was sent for this page, so it is undefined only on
    // the first pass. After the assignment below, the check would be true on the last page
    // instead.
    if (nextToken === undefined) await between?.();
    nextToken = page.nextToken;
  } while (nextToken !== undefined);
  return rows;
}

it('a device that has downloaded all products stays up to date by downloading only the changes', async () => {
  await manager.ask('POST', '/api/dev/catalogue', { variants: 300, pageRows: 100 });
  // Taken before the first page is read. SKU 1001 changes while the download is running, and a
  // time noted afterwards would leave that change out of the change set.
  const start = new Date().toISOString();
  const edit = (sku: string, quantity: number) => manager.ask('POST', '/api/dev/product', { sku, quantity });
  const rows = await readAll<SyncedAnswer>(copy, {}, () => edit('1001', 7));
  expect(rows).toHaveLength(300);
  const device = new Map(rows.map((row) => [row.id, row]));
  // Together with the row count, this shows that no variant came twice: 300 rows with 300
  // different IDs.
  expect(device.size).toBe(300);

  // Four SKUs have changed by the time the change set is read, so pages of two rows need more than
  // one request. That lets the edit of 1001 to 6 happen in the middle of the reading.
  await manager.ask('POST', '/api/dev/catalogue', { pageRows: 2 });
  await edit('4001', 13);
  await edit('G9', 55);
  await manager.ask('POST', '/api/dev/product', { sku: '2014', deleted: true });
  interface Change {
    actionType: string;
    variant: SyncedAnswer;
  }
  const changes = await readAll<Change>(`${copy}/change-set`, { updatedAt: start }, () => edit('1001', 6));
  // Apply the changes in the order received. Each one replaces the whole row, so if a variant
  // comes twice, the later row wins.
  for (const { actionType, variant } of changes) {
    if (actionType === 'Deleted') device.delete(variant.id);
    else device.set(variant.id, variant);
  }
  const stock = (sku: string) =>
    [...device.values()].find((row) => row.sku === sku)?.productVariantToStockLocations[0]?.quantity;
  // The stock of packs and sets is calculated from the products that they contain. This test has deleted the mug, SKU
  // 2014. The gift set, SKU 7001, contains mugs, so it is out of stock.
  const skus = ['1001', '4001', '4006', '4012', '7003', 'G9', '2014', '7001'];
  // Nobody edits 7001 directly. It gets here because `Catalogue.delete` also records the sets that
  // contain the deleted variant. The deleted 2014 has no row left and gives undefined, while 7001
  // still has a row with a quantity of 0.
  expect(skus.map(stock)).toEqual([6, 13, 2, 1, 2, 55, undefined, 0]);
});

it('refuses a next-page token that was issued for another list or another merchant', async () => {
  const { nextToken } = await manager.ask('POST', copy, {}).then(async (page) => {
    // With the default page size, the whole list fits on one page and there is no token. Pages of
    // 10 rows are needed to get one.
    expect(page.nextToken).toBeUndefined();
    await manager.ask('POST', '/api/dev/catalogue', { pageRows: 10 });
    return manager.ask('POST', copy, {});
  });
  const north = await manager.as('owner@north.example.com');
  const updatedAt = new Date().toISOString();
  // The token must work for its own list and merchant first. Otherwise, the 400 answers below
  // could come from a token that is no good anywhere.
  expect((await manager.send('POST', copy, { nextToken })).status).toBe(200);
  expect((await manager.send('POST', `${copy}/change-set`, { updatedAt, nextToken })).status).toBe(400);
  expect((await north.send('POST', copy, { nextToken })).status).toBe(400);
  expect((await manager.send('POST', copy, { nextToken: 'made-up' })).status).toBe(400);
});

// In the double-encoding case, decoding `A%2526B%252F1%2520x` once gives `A%26B%2F1%20x`, and only
// a second decoding gives `A&B/1 x`. In the scale case, the SKU 03001 is the third to seventh
// digit of the barcode.
it.each([
  ['exact SKU before longer SKUs', 'variants?query=100&limit=1', '100'],
  ['part of a name in upper case', 'variants?query=COFFEE&limit=1', '1001'],
  ['text that was URL-encoded twice', 'variants?query=A%2526B%252F1%2520x&limit=1', 'A&B/1 x'],
  ['scanned SKU with a slash', 'scanner/A%26B%2F1%20x', 'A&B/1 x'],
  ['scanned barcode from a weighing scale', 'scanner/2103001012503', '03001'],
  ['unknown code', 'scanner/2103', undefined],
  ['product that the location does not sell', 'scanner/2008', undefined],
])('finds a product by SKU, barcode or name only if the location sells it (%s)', async (_, path, sku) => {
  const { body } = await manager.send('GET', `/api/pos/locations/1/${path}`);
  // The search answers with an array and the scanner with a single object. `Partial` covers
  // answers without a match, which have no `sku`.
  const [found] = (Array.isArray(body) ? body : [body]) as Partial<VariantAnswer>[];
  expect(found?.sku).toBe(sku);
  // A match must list the row of location 1 and no other. Without a match, `sku && [1]` is
  // undefined, and so is the left side.
  expect(found?.ProductVariantToStockLocations?.map((row) => row.stockLocationId)).toEqual(sku && [1]);
});

it('lists prices as the merchant entered them, but without tax for offline sales, as the app adds the tax itself', async () => {
  const priceOf = async (sku: string, more = '') => {
    const { body } = await manager.send('GET', `/api/pos/locations/1/variants?query=${sku}&limit=1${more}`);
    return (body as VariantAnswer[])[0]?.ProductVariantToStockLocations[0]?.retailPrice;
  };
  expect(await Promise.all([priceOf('1001'), priceOf('100'), priceOf('2012'), priceOf('2013')])).toEqual([
    34.5, 9.99, 3, 11.73,
  ]);
  // The same price without tax: 30 plus 15% is 34.5.
  expect(await priceOf('1001', '&taxMode=Exclusive')).toBe(30);
  const [first] = await readAll<SyncedAnswer>(copy, {});
  // `toMatchObject` also compares the length of arrays, so the empty object requires a second
  // stock row with any content.
  expect(first).toMatchObject({ sku: '1001', productVariantToStockLocations: [{ retailPrice: 30 }, {}] });
  await manager.ask('POST', '/api/dev/prices', { withTax: false });
  expect(await priceOf('1001')).toBe(30);
});

it('a new product can be scanned at once, and no later product gets the same SKU or ID', async () => {
  const start = new Date().toISOString();
  const { body: codes } = await manager.send('GET', '/api/variants/nextSKUCode?productSku=null&limit=1');
  const sku = (codes as string[])[0];
  const rows = [1, 2, 3].map((stockLocationId) => ({ stockLocationId, retailPrice: 11.5, quantity: 0 }));
  const variant = { name: 'Umm Ali', sku, manageStockLevel: false, ProductVariantToStockLocations: rows };
  const product = { type: 'simple', name: 'Umm Ali', categoryId: null, ProductVariants: [variant] };
  expect(await manager.ask('POST', '/api/products', product)).toMatchObject({ success: true });
  expect((await manager.send('POST', '/api/products', product)).status).toBe(409);
  expect((await manager.send('GET', `/api/pos/locations/3/scanner/${sku}`)).body).toMatchObject({
    price: 11.5,
  });
  // Exactly one entry: the attempt refused with 409 must not be recorded as a change.
  expect(await readAll(`${copy}/change-set`, { updatedAt: start })).toMatchObject([
    { actionType: 'Created', variant: { sku } },
  ]);
  expect((await manager.send('GET', '/api/variants/nextSKUCode?productSku=null&limit=1')).body).not.toContain(
    sku,
  );

  // Past sales refer to products by their IDs. If a deleted product is created again, it must get a new ID. With the
  // old ID, the past sales of the deleted product would seem to belong to the new product.
  await manager.ask('POST', '/api/dev/product', { sku, deleted: true });
  await manager.ask('POST', '/api/products', product);
  // Creating, deleting and creating again gives two entries, not three, because the deleted
  // variant is listed only with its latest action. The new variant has its own entry, as its ID is
  // different.
  expect(await readAll(`${copy}/change-set`, { updatedAt: start })).toMatchObject([
    { actionType: 'Deleted' },
    { actionType: 'Created', variant: { sku } },
  ]);
});

it('a device first gets all promotions that are valid at its location, and after that only changed or deleted ones', async () => {
  const changes = async (query: string) => {
    const { body } = await manager.send('GET', `/api/marketing/promotions/change-set?${query}`);
    return (body as { actionType: string; promotion: { id: number } }[]).map(
      ({ actionType, promotion }) => `${actionType} ${promotion.id}`,
    );
  };
  expect(await changes('stockLocationId=1')).not.toContain('Created 6');
  expect(await changes('stockLocationId=2')).toContain('Created 6');
  expect(await changes('stockLocationId=2')).not.toContain('Created 7');
  const updatedAt = new Date().toISOString();
  // Without `updatedAt`, the answer holds the full list as `Created`. With the current time, it is
  // empty until something changes.
  expect(await changes(`stockLocationId=1&updatedAt=${updatedAt}`)).toEqual([]);
  await manager.ask('POST', '/api/dev/promotion', { id: 1, deleted: true });
  await manager.ask('POST', '/api/dev/promotion', { id: 2, amount: 7 });
  expect(await changes(`stockLocationId=1&updatedAt=${updatedAt}`)).toEqual(['Deleted 1', 'Updated 2']);
});
