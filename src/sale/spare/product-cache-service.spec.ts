/*
 * Tests the search for one SKU through ProductCacheService in three situations: the back end
 * answers fully, it answers without categories, or there is no network. The results have the same
 * shape each time, with the promotion and the stock rows attached to the variant. The device's
 * database is real and is emptied before each test, then given a single promotion. In the online
 * tests, the search has to be started first and awaited only after its requests have been
 * answered, in the order in which they are sent.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { of } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Promotion } from '../../calc/pos-core/promotion/promotion-types';
import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { FeatureFlagService } from '../../core/flags/feature-flag-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { eventually } from '../../core/timing/eventually.testing';
import { CategoryStoreService } from '../../offline/catalogue/category-store-service';
import { LocalDatabase } from '../../offline/database/local-database';
import { providePlatform } from '../../platform/platform';
import {
  ELSEWHERE,
  HERE,
  offlineVariant,
  productVariant,
  stockRow,
  vat,
} from '../../products/variant-data.testing';
import { SharedState } from '../../state/shared-state';
import { ProductCacheService } from './product-cache-service';

/**
 * Applies to category 1 only. A variant in category 2 gets it just because category 1 is the
 * parent of category 2.
 */
const onFood: Promotion = {
  id: 3,
  name: 'Ramadan',
  type: 'simple',
  discountType: 'percentage',
  amount: 10,
  quantity: 0,
  startDate: '2020-01-01T00:00:00Z',
  endDate: '2100-01-01T00:00:00Z',
  isAll: 0,
  itemType: 'category',
  itemIds: [1],
};

describe('finds a variant by its SKU, in the back end or on the device', () => {
  let service: ProductCacheService;
  let server: HttpTestingController;
  const search = (query: string) => service.searchProductVariants({ query, limit: 1, offset: 0 }, HERE);

  beforeEach(async () => {
    localStorage.clear();
    localStorage.setItem(LocalKey.userSchema, JSON.stringify('product-cache'));
    const database = await LocalDatabase.getDB();
    // The tests share one database, so variants or categories stored by one test would affect the
    // next.
    await Promise.all(database.tables.map((table) => table.clear()));
    await database.promotion.put(onFood);
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideStore([SharedState]),
        provideTranslateService(),
        provideIonicAngular(),
        providePlatform(),
        { provide: FeatureFlagService, useValue: { isEnabled: () => of(true) } },
      ],
    });
    service = TestBed.inject(ProductCacheService);
    server = TestBed.inject(HttpTestingController);
    // Vitest runs a function returned from `beforeEach` after the test. This one restores
    // `navigator.onLine`, which the last test replaces.
    return () => vi.restoreAllMocks();
  });

  it('a search for a SKU finds only the variant with exactly this SKU, even if the back end returns others, too', async () => {
    // Has the field names of the back end, such as `Product` and `CoumpoundTax`. The search has to
    // return them as `product` and `compoundTax`.
    const sold = productVariant(12, {
      Product: { id: 4, name: 'Dates', type: ProductType.SIMPLE, categoryId: 2 },
      ProductVariantToStockLocations: [stockRow({ Tax: { ...vat, CoumpoundTax: { id: 9, rate: 2 } } })],
      VariantToPackages: [{ productVariantId: 7, rate: 6, ProductVariant: productVariant(7) }],
    });
    // Not awaited yet: the promise can't settle until the requests below are answered.
    const found = search('12');
    server
      .expectOne(`/api/pos/locations/${HERE}/variants?taxMode=Exclusive&query=12&offset=0&limit=1`)
      .flush([productVariant(112), sold]);
    // The categories are requested only some time after the variants have arrived. `expectOne`
    // throws while there is no such request, so the step is retried.
    await eventually(() =>
      server.expectOne('/api/categories').flush([
        { id: 1, name: 'Food', parentId: null },
        { id: 2, name: 'Sweets', parentId: 1 },
      ]),
    );
    expect(await found).toMatchObject([
      {
        sku: '12',
        promotion: onFood,
        product: { name: 'Dates', categoryId: 2, variantToComposites: [] },
        productVariantToStockLocations: [{ retailPrice: 10, tax: { rate: 15, compoundTax: { id: 9 } } }],
        variantToPackages: [{ rate: 6, productVariant: { sku: '7' } }],
      },
    ]);

    // SKU 113 contains 13 but isn't equal to it, so the search rejects and names the missing SKU.
    // The offline search below returns an empty list instead.
    const missing = search('13');
    server.expectOne(({ url }) => url.includes('query=13')).flush([productVariant(113)]);
    await expect(missing).rejects.toThrow('13');
  });

  it('a variant gets the promotion for its category even if the back end doesn’t return the categories', async () => {
    // Stored categories carry their ancestors in `parents`, whereas the back end's list above
    // links them by `parentId`.
    const categories = [{ id: 2, name: 'Sweets', parents: [{ id: 1, name: 'Food' }] }];
    await TestBed.inject(CategoryStoreService).putMerchantCategories(await LocalDatabase.getDB(), categories);
    const sold = productVariant(12, {
      Product: { id: 4, name: 'Dates', type: ProductType.SIMPLE, categoryId: 2 },
    });
    const found = search('12');
    server.expectOne(({ url }) => url.includes('query=12')).flush([sold]);
    // The failed request must not fail the search. The link from category 2 to category 1 can then
    // come only from the device.
    await eventually(() => server.expectOne('/api/categories').flush(null, { status: 503, statusText: '' }));
    expect(await found).toMatchObject([{ sku: '12', promotion: onFood }]);
  });

  it('without a network, loads a variant, its promotion and its stock from the device’s database', async () => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    const unit = offlineVariant(7);
    // The pack refers to its unit only by id, so the search has to load variant 7 from its own
    // row. Its category is 1 itself, so the promotion applies without any stored categories.
    const pack = offlineVariant(12, {
      type: VariantType.Package,
      variantToPackages: [{ productVariantId: 7, rate: 6 }],
      product: { ...unit.product, categoryId: 1 },
    });
    await variants.bulkPut([unit, pack, offlineVariant(112)]);

    // Array lengths have to match, so a stock row of another location would fail the check, for
    // the pack and for its unit.
    const here = [{ stockLocationId: HERE }];
    expect(await search('12')).toMatchObject([
      {
        sku: '12',
        promotion: onFood,
        productVariantToStockLocations: here,
        variantToPackages: [{ productVariant: { sku: '7', productVariantToStockLocations: here } }],
      },
    ]);
    expect(await search('1')).toEqual([]);
    // The stored record still has both stock rows. Narrowing them to one location must affect the
    // result only, or the other location's stock would be lost from the device.
    expect((await variants.get(12))?.productVariantToStockLocations).toMatchObject([
      { stockLocationId: ELSEWHERE },
      ...here,
    ]);
  });
});
