/*
 * Tests `PosSellService` against the database of a test device. Most tests put variants into the
 * tables and check what the service adds when it reads them back: related variants, taxes and
 * promotions. The last one goes the other way and checks which fields of a sold variant are
 * written back. Each test opens its own device and signs in before it injects the service.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import type { LocalDatabase } from '../../offline/database/local-database';
import { TestDevice } from '../../offline/device.testing';
import { offlineVariant } from '../../products/variant-data.testing';
import type { OfflineExtraLocation, OfflineProductVariant } from '../../products/variant-types';
import { PosSellService } from './pos-sell-service';

let device: TestDevice;
let database: LocalDatabase;
let service: PosSellService;

beforeEach(async () => {
  device = await TestDevice.open();
  database = await device.signIn('manager@example.com');
  service = TestBed.inject(PosSellService);
});
afterEach(() => device.close());

/**
 * Creates an extra, such as cheese on a burger. The parameter is the ID of the variant that is taken from the stock
 * when the extra is sold.
 */
const extra = (productVariantId: number): OfflineExtraLocation => ({
  extraId: productVariantId,
  productVariantId: 1,
  stockLocationId: 5,
  price: 2,
  extra: { id: productVariantId, name: 'Extra', productVariantId },
});
/**
 * Gives one entry per extra, which is `undefined` where no variant was linked. A missing variant
 * gives an empty list.
 */
const extrasOf = (variant: Pick<OfflineProductVariant, 'variantExtraLocations'> | undefined) =>
  variant?.variantExtraLocations.map((location) => location.extra.productVariant) ?? [];

it('loads a variant with all related variants, even if these refer to each other in a circle', async () => {
  await database.offlineProductVariants.bulkPut([
    offlineVariant(1, { variantExtraLocations: [extra(1), extra(2)] }),
    offlineVariant(2, { variantExtraLocations: [extra(3)] }),
    offlineVariant(3, { variantExtraLocations: [extra(1)] }),
  ]);
  // ID 1 is given twice and 77 isn't stored. The service drops the duplicate and the missing row,
  // so one variant remains.
  const [variant, ...others] = await service.findByIdsUnmapped([1, 1, 77]);
  expect(others).toEqual([]);
  expect(variant?.productVariantToStockLocations[0]?.tax).toMatchObject({ id: 1, rate: 15 });

  // The first extra refers to variant 1 itself. Its linked copy has no extras, which ends the
  // circle.
  const [itself, second] = extrasOf(variant);
  expect(itself).toMatchObject({ id: 1, variantExtraLocations: [] });
  const [third] = extrasOf(second);
  const [first] = extrasOf(third);
  // The second extra leads from 1 to 2, 3 and back to 1, where the links end again.
  expect([second?.id, third?.id, first?.id]).toEqual([2, 3, 1]);
  expect(first?.variantExtraLocations).toEqual([]);
});

it('a promotion for a parent category also applies to the products of its subcategories', async () => {
  const variant = offlineVariant(1);
  await database.offlineProductVariants.put({ ...variant, product: { ...variant.product, categoryId: 20 } });
  await TestBed.inject(CategoryStoreService).putMerchantCategories(database, [
    { id: 20, name: 'Tea', parents: [{ id: 21, name: 'Drinks' }] },
  ]);
  // The variant has category 20, but the promotion names 21. They only match through the parent of
  // 20.
  const drinks = { id: 4, isAll: 0, itemType: 'category', itemIds: [21], startDate: '2020-01-01T00:00:00Z' };
  await database.promotion.put(drinks as unknown as Promotion);
  expect((await service.findByIdsUnmapped([1]))[0]?.promotion?.id).toBe(4);
});

it('storing a sale updates the product’s stock and a gift card’s unsold codes, but nothing else in the product’s record', async () => {
  const stored = offlineVariant(1, {
    variantExtraLocations: [extra(1)],
    ecards: [{ id: 1, code: 'A', isSold: false }],
  });
  await database.offlineProductVariants.put(stored);
  const [sold] = await service.findByIdsUnmapped([1]);
  const [elsewhere, here] = sold?.productVariantToStockLocations ?? [];
  if (!sold || !elsewhere || !here) throw new Error('The stored variant or its stock was not found.');
  here.quantity -= 2;
  sold.ecards = [];
  // The new name must not reach the stored row, because the service copies only the values that a
  // sale changes.
  sold.name = 'Changed on the way';
  // When a sale is stored, the new stock is saved in the same transaction as the sale. Simulate this transaction here.
  await database.transaction('rw', database.offlineProductVariants, database.config, async () => {
    // IndexedDB commits a transaction that has no pending requests. The `config` write after this
    // call therefore fails if saving the variants waits for something outside the transaction.
    await service.saveOfflineProductVariants([sold]);
    await database.config.put({ key: 'sold', value: 1 });
  });

  const [storedElsewhere, storedHere] = stored.productVariantToStockLocations;
  // The expected row is built from `stored`, so it keeps the original name, the extras and the
  // first location's stock. Only the second location loses 2 units.
  expect(await database.offlineProductVariants.get(1)).toEqual({
    ...stored,
    ecards: [],
    productVariantToStockLocations: [
      storedElsewhere,
      { ...storedHere, quantity: (storedHere?.quantity ?? 0) - 2 },
    ],
  });
});
