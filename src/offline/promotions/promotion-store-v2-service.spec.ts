/*
 * Checks which stored promotions the two stores consider valid, using real tables of the local
 * database instead of mocks. Each test fills a table with rows that differ in one respect, such as
 * the end date, and compares the IDs that come back. The database is shared, so it is emptied
 * before each test.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { LocalDatabase } from '../database/local-database';
import { PromotionStoreService } from './promotion-store-service';
import { PromotionStoreV2Service } from './promotion-store-v2-service';

const fromNow = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
/**
 * `fields` is spread last, so it overrides the defaults: started nine minutes ago, no end.
 */
const promotion = (id: number, fields: object) =>
  ({
    id,
    isAll: 0,
    itemType: 'product',
    itemIds: [],
    startDate: fromNow(-9),
    endDate: null,
    ...fields,
  }) as unknown as Promotion;

let database: LocalDatabase;

beforeEach(async () => {
  // The value is stored as JSON, hence the inner quotes. Set it before calling `getDB`.
  localStorage.setItem('userSchema', '"promotions"');
  database = await LocalDatabase.getDB();
  await Promise.all([database.promotion.clear(), database.offlinePromotions.clear()]);
});

it('finds only promotions that are valid now and apply to the product, its category or all products', async () => {
  const store = new PromotionStoreV2Service();
  // Promotion 4 has ended, 5 hasn't started, and the start of 6 parses to `NaN`, which fails every
  // comparison.
  await database.promotion.bulkPut([
    promotion(1, { isAll: 1 }),
    promotion(2, { itemIds: [40, 41], endDate: fromNow(9) }),
    promotion(3, { itemIds: [12, 40], itemType: 'category' }),
    promotion(4, { itemIds: [40], endDate: fromNow(-1) }),
    promotion(5, { itemIds: [40], startDate: fromNow(1) }),
    promotion(6, { itemIds: [40], startDate: 'soon' }),
  ]);
  const ids = async (variants: number[], categories: number[]) =>
    Object.entries(await store.findActive(variants, categories)).map(([kind, found]) => [
      kind,
      (found as Promotion[]).map(({ id }) => id),
    ]);

  // Promotion 3 matches both 40 and 12, but `distinct` returns it once.
  expect(Object.fromEntries(await ids([40], [12, 3]))).toEqual({
    productSpecific: [2],
    categorySpecific: [3],
    forAllProducts: [1],
  });
  expect(Object.fromEntries(await ids([], []))).toMatchObject({ productSpecific: [], forAllProducts: [1] });

  // Only 4 goes. Rows whose end date is `null` aren't in the index, because `null` is no valid
  // IndexedDB key.
  await store.deleteStale(database, fromNow(0));
  expect(await database.promotion.toCollection().primaryKeys()).toEqual([1, 2, 3, 5, 6]);
});

it('ignores a promotion in the older data format if it lacks the end date that this format requires', async () => {
  const store = new PromotionStoreService();
  const older = (id: number, fields: object) => ({
    ...promotion(id, fields),
    promotionVariants: [40],
    isAllProducts: 1,
  });
  // Both rows match both lookups, so only the end date can tell them apart.
  await database.offlinePromotions.bulkPut([older(1, {}), older(2, { endDate: fromNow(1) })] as never);
  expect(await store.findActive([40])).toMatchObject({
    variantSpecific: [{ id: 2 }],
    forAllProducts: { id: 2 },
  });
});
