/*
 * Tests how the products, promotions and categories get from the back end into the device's
 * database, and what remains after an interruption. Each test opens a `TestDevice`, which records
 * the requests and can disturb them through `beforeRequest`, and signs in a merchant. Most product
 * tests then call `sync`, which runs one sync to its end and returns its requests, and compare the
 * stored rows and the stored progress. The progress decides what the next sync asks for, so
 * several tests run syncs one after the other.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Promotion } from '../../../calc/pos-core/promotion/promotion-types';
import { SessionEvents } from '../../../core/session/session-events';
import type { OfflineProductVariant } from '../../../products/variant-types';
import type { LocalDatabase } from '../../database/local-database';
import { TestDevice } from '../../device.testing';
import { CategoryStoreService } from '../category-store-service';
import { VariantCacheService } from './variant-cache-service';

const copy = '/api/pos-service/products/variants';
const changes = `${copy}/change-set`;
const promotions = '/api/marketing/promotions/change-set';

let device: TestDevice;
let database: LocalDatabase;
let cache: VariantCacheService;

beforeEach(async () => {
  device = await TestDevice.open();
  // 300 variants in pages of 120 take three requests, for 120, 120 and 60 variants. The numbers in
  // the tests below depend on this.
  await device.callDevSwitch('catalogue', { variants: 300, pageRows: 120 });
  database = await device.signIn('manager@example.com');
  cache = TestBed.inject(VariantCacheService);
});
afterEach(() => device.close());

/** Returns the stored progress of a sync, for example the token of the next page. */
async function cursor(key = 'ProductApiConfig', of = database): Promise<Record<string, unknown> | undefined> {
  const row = await of.config.get(key);
  return row && (JSON.parse(row.value as string) as Record<string, unknown>);
}

async function pricesOf(...variants: (OfflineProductVariant | undefined)[]): Promise<(number | undefined)[]> {
  const rows = await database.offlineProductVariants.bulkGet(variants.map((variant) => variant?.id ?? 0));
  return rows.map((row) => row?.productVariantToStockLocations[0]?.retailPrice);
}

/** Waits until no sync is running, because a new sync doesn't start while another one is running. */
async function allSynced(): Promise<void> {
  await device.until(async () => expect((await navigator.locks.query()).held).toEqual([]));
}

/**
 * Syncs the products and returns the URL paths of the requests. If `lostAt` is 2, for example, the network fails during
 * the second request.
 */
async function sync(lostAt = Infinity): Promise<string[]> {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  // Empties the list, because `beforeRequest` and the callers count the requests of this sync
  // only.
  device.requests.length = 0;
  device.beforeRequest = () => {
    // The current request is already in the list. With `lostAt` 3, two requests succeed, and the
    // third and all later ones fail.
    if (device.requests.length >= lostAt) throw new Error('The network is gone.');
  };
  cache.loadProductVariants();
  // Wait for a request first. Otherwise, the check of `isLoadingProducts` could succeed before the
  // sync has begun.
  await device.until(() => expect(device.requests).not.toHaveLength(0));
  await device.until(() => expect(cache.isLoadingProducts).toBe(false));
  // A failed sync warns once, so a call without `lostAt` also proves that the sync succeeded.
  expect(warning).toHaveBeenCalledTimes(lostAt === Infinity ? 0 : 1);
  warning.mockRestore();
  // Sign out to end the syncs. Otherwise, a failed sync would soon start again.
  TestBed.inject(SessionEvents).signedOut.next();
  // Returns a copy, because the next call empties the list.
  return [...device.requests];
}

it('resumes an interrupted download of the products, and then loads the changes made in the meantime', async () => {
  expect(await sync(3)).toEqual([copy, copy, copy]);
  // The two pages that arrived before the failure are stored, 2 × 120 variants.
  expect(await database.offlineProductVariants.count()).toBe(240);
  const interrupted = await cursor();
  expect(interrupted).toMatchObject({ updatedAt: null, nextToken: expect.any(String) as string });

  // These two variants are already on the device, so the rest of the download doesn't bring their
  // changes. Only the change set can.
  const [first, second] = await database.offlineProductVariants.limit(2).toArray();
  await device.callDevSwitch('product', { sku: first?.sku, price: 23 });
  await device.callDevSwitch('product', { sku: second?.sku, deleted: true });

  expect(await sync()).toEqual([copy]);
  expect(await database.offlineProductVariants.count()).toBe(300);
  // The finished download keeps the start time of the interrupted one, so the next sync also asks
  // for changes made between the two.
  expect(await cursor()).toEqual({ updatedAt: interrupted?.startedAt });

  expect(await sync()).toEqual([changes]);
  // This test has changed the price to 23 SAR, including 15 % tax. The device stores the price without the tax.
  expect(await pricesOf(first)).toEqual([20]);
  expect(await database.offlineProductVariants.get(second?.id ?? 0)).toBeUndefined();
});

it('if the network fails while product changes are loading, the next sync loads all these changes again', async () => {
  await sync();
  const finished = await cursor();
  const [first, second] = await database.offlineProductVariants.limit(2).toArray();
  // With one row on each page, the two changes need two requests, and the second one can fail.
  await device.callDevSwitch('catalogue', { pageRows: 1 });
  await device.callDevSwitch('product', { sku: first?.sku, price: 46 });
  await device.callDevSwitch('product', { sku: second?.sku, price: 46 });

  expect(await sync(2)).toEqual([changes, changes]);
  // The first page of changes must not move the stored time forward. Otherwise, the next sync
  // would skip the change on the lost page.
  expect(await cursor()).toEqual(finished);
  expect(new Set(await sync())).toEqual(new Set([changes]));
  expect(await pricesOf(first, second)).toEqual([40, 40]);

  await device.callDevSwitch('catalogue', { pageRows: 200 });
  // The back end doesn't know this page token and refuses it, so the download starts again with
  // the first page. That makes one refused request and two pages, for 200 and 100 variants. The
  // old `startedAt` is kept.
  const lost = { updatedAt: null, nextToken: 'forgotten', startedAt: '2020-01-01T00:00:00.000Z' };
  await database.config.put({ key: 'ProductApiConfig', value: JSON.stringify(lost) });
  expect(await sync()).toEqual([copy, copy, copy]);
  expect(await cursor()).toEqual({ updatedAt: lost.startedAt });
});

it.each([false, true])(
  'a sync misses no changes if the device clock is an hour fast (case %#)',
  async (hidesDate) => {
    device.hidesDate = hidesDate;
    // If the sync took its start time from this clock, the second sync would ask for changes from
    // an hour ahead and miss the new price. Only `Date` is faked, so that real timers keep
    // running.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
    try {
      await sync();
      const first = await database.offlineProductVariants.limit(1).first();
      await device.callDevSwitch('product', { sku: first?.sku, price: 46 });
      await sync();
      expect(await pricesOf(first)).toEqual([40]);
    } finally {
      vi.useRealTimers();
    }
  },
);

it('continues the sync when the network returns, even if an earlier request never gets an answer', async () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  device.beforeRequest = async () => {
    // Only the second request is disturbed. The requests of the later sync pass.
    if (device.requests.length !== 2) return;
    await device.signIn('manager@example.com');
    // `navigator.onLine` can't be assigned, so it is mocked while the `offline` event is sent, and
    // restored before the `online` event.
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    window.dispatchEvent(new Event('offline'));
    online.mockRestore();
    window.dispatchEvent(new Event('online'));
    setTimeout(() => cache.loadProductVariants());
    // This promise never settles, so the second request stays open for good. All 300 variants can
    // arrive only if the new sync doesn't wait for it.
    await new Promise(() => undefined);
  };
  cache.loadProductVariants();
  await device.until(async () => expect(await database.offlineProductVariants.count()).toBe(300));
  expect(warning).toHaveBeenCalledTimes(1);
  warning.mockRestore();
});

it('stops the sync when another merchant signs in, and starts a sync for that merchant at once', async () => {
  let south: LocalDatabase | undefined;
  device.beforeRequest = async () => {
    // A second merchant signs in while the device is requesting the second page of products.
    if (device.requests.length === 2) {
      // `database` still belongs to the first merchant, so the checks below can look at both
      // merchants' data.
      south = await device.signIn('owner@south.example.com');
      cache.loadProductVariants();
      cache.loadProductVariants();
    }
  };
  cache.loadProductVariants();
  await device.until(async () => {
    const state = south && (await cursor('ProductApiConfig', south));
    // A time in `updatedAt` and no page token mean that the second merchant's download is
    // complete.
    expect(state).toEqual({ updatedAt: expect.any(String) as string });
  });
  await device.until(() => expect(cache.isLoadingProducts).toBe(false));

  const rows = await database.offlineProductVariants.count();
  // Only the first page is stored for the first merchant. The stored page token lets a later sync
  // continue from there.
  expect(rows).toBe(120);
  expect(await cursor()).toHaveProperty('nextToken');
  // Expect two requests for the first merchant, and one for each page of the second merchant's products. Although this
  // test calls `loadProductVariants` twice for the second merchant, only one sync must start.
  const pages = Math.ceil(((await south?.offlineProductVariants.count()) ?? 0) / 120);
  expect(pages).toBeGreaterThan(0);
  expect(device.requests).toHaveLength(2 + pages);
});

it('tries again to load the promotions if the first request fails', async () => {
  const warning = vi.spyOn(console, 'warn').mockReturnValue();
  await device.callDevSwitch('status', { path: promotions, status: 503 });
  await cache.loadOfflineData(1);
  await device.until(() => expect(warning).toHaveBeenCalled());
  warning.mockRestore();
  await device.callDevSwitch('status', { path: promotions });
  // Nothing calls `loadOfflineData` again, so the promotions can only come from the sync's own
  // next attempt.
  await device.until(async () => expect(await database.promotion.count()).toBeGreaterThan(0));
});

it('stores only the promotions that are valid at the chosen shop location', async () => {
  const idsAt = async (location: number) => {
    await allSynced();
    // Emptied only after the earlier syncs have ended, so that the wait below can't be satisfied
    // by one of their requests.
    device.requests.length = 0;
    await cache.loadOfflineData(location);
    await device.until(async () =>
      expect(await cursor('PromotionV2ApiConfig')).toMatchObject({ locationId: location }),
    );
    await device.until(() => expect(device.requests.some((path) => path.startsWith(promotions))).toBe(true));
    return database.promotion.toCollection().primaryKeys();
  };
  // Promotion 6 is valid only at the second location.
  expect(await idsAt(1)).not.toContain(6);
  // This promotion exists only on the device. Switching to another location deletes all stored
  // promotions first, so it must be gone afterwards.
  await database.promotion.add({ id: 99 } as Promotion);
  const atSecond = await idsAt(2);
  expect(atSecond).toContain(6);
  expect(atSecond).not.toContain(99);

  await device.callDevSwitch('promotion', { id: 6, deleted: true });
  await allSynced();
  await cache.loadOfflineData(2);
  await device.until(async () => expect(await database.promotion.get(6)).toBeUndefined());
  // The list still contains the first load for location 2, which had no earlier time to send. Only
  // the second load asks for changes since `updatedAt`.
  expect(device.requests.filter((path) => path.includes('updatedAt'))).toHaveLength(1);

  // `loadOfflineData` also loads the categories, and their links to parent categories must be
  // stored with them.
  const categories = await TestBed.inject(CategoryStoreService).getMerchantCategories();
  expect(categories.some(({ parents = [] }) => parents.length > 0)).toBe(true);
});
