/*
 * Tests how SellService handles a scanned product, from the refusal while offline to the lookup of
 * variants and composite parts. The service and its collaborators are real; only the HTTP back end
 * is replaced, by a testing controller that answers when a test tells it to. The tests pass the
 * connection state as plain arguments, so nothing here has to simulate a lost network. The lookup
 * test fills the device's database itself and then depends on its order of steps: plain codes
 * first, then the scale format, then a weighed barcode.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { beforeEach, describe, expect, it } from 'vitest';
import { TrackType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import { LocalKey } from '../core/storage/storage-keys';
import { LocalDatabase } from '../offline/database/local-database';
import { providePlatform } from '../platform/platform';
import {
  compositeVariant,
  HERE,
  offlineVariant,
  part,
  productVariant,
} from '../products/variant-data.testing';
import type { ProductVariant } from '../products/variant-types';
import { SharedState } from '../state/shared-state';
import { PendingProducts } from './cart/adding/pending-products';
import { SellService } from './sell-service';

describe('the cashier can scan a product and sell it, unless the app doesn’t support the product', () => {
  let service: SellService;
  let server: HttpTestingController;

  beforeEach(() => {
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideStore([SharedState]),
        provideTranslateService(),
        provideIonicAngular(),
        providePlatform(),
      ],
    });
    service = TestBed.inject(SellService);
    server = TestBed.inject(HttpTestingController);
  });

  // Used both as an added variant and as an entry of `ProductVariants`. In the second case the
  // product itself has no `trackType`, so the service has to take it from the first variant.
  const serial = { name: 'Phone', trackType: TrackType.SERIAL };
  it.each([
    ['a variant with serial numbers while online', serial, false, false, null],
    ['a variant without serial numbers while offline', { name: 'Tea' }, true, true, null],
    ['a variant with serial numbers while offline', serial, true, true, 'not_supported_offline'],
    [
      'a product with serial numbers while offline',
      { name: 'Phone', ProductVariants: [serial] },
      true,
      true,
      'not_supported_offline',
    ],
    [
      'a product while offline in a shop without offline mode',
      { name: 'Phone' },
      true,
      false,
      'needs the internet',
    ],
  ])(
    'refuses products that can’t be sold without a connection, and shows the reason: %s',
    async (_, added, isOffline, isOfflineMode, reason) => {
      // The result is `true` for a refusal, not for permission.
      expect(await service.prioritizedValidators(added, isOffline, isOfflineMode)).toBe(reason !== null);
      // The expected list is empty for accepted products, and `toMatchObject` compares array
      // lengths, so a wrongly reported product fails the test. Each refused case uses the name
      // Phone.
      const named = reason === null ? [] : [{ name: 'Phone', reason }];
      expect(TestBed.inject(PendingProducts).missedProducts()).toMatchObject(named);
    },
  );

  // An extra for variant 1. Serial numbers alone are supported, but not together with an extra.
  const cheese = { extraId: 1, productVariantId: 1, stockLocationId: HERE, price: 1 };
  const trackedWith = (fields: Partial<ProductVariant>) =>
    productVariant(1, { trackType: TrackType.SERIAL, ...fields });
  it.each([
    ['a variant with serial numbers', trackedWith({}), true],
    ['a variant with serial numbers and extras', trackedWith({ VariantExtraLocations: [cheese] }), false],
    ['a composite product without serial numbers or batches', compositeVariant(1, [part(1), part(1)]), true],
    [
      'a composite product with a part that has batches',
      compositeVariant(1, [part(1), part(1, 1, { trackType: TrackType.BATCH })]),
      false,
    ],
    [
      'a digital gift card',
      productVariant(1, { Product: { id: 1, name: '', type: ProductType.ECARD } }),
      false,
    ],
  ])('accepts a scanned product only if the app supports selling it: %s', async (_, variant, expected) => {
    // With `true`, the parts come from the variant itself, so no request has to be answered. A
    // single part with a `trackType` is enough to refuse a composite product.
    expect(await service.isScanSpportedProduct(variant, true)).toBe(expected);
  });

  it('finds scanned products and the parts of composite products in the device’s database, without the back end', async () => {
    // Has to be set here, because `beforeEach` has emptied the local storage.
    localStorage.setItem(LocalKey.userSchema, JSON.stringify('sell-service'));
    const { offlineProductVariants: variants } = await LocalDatabase.getDB();
    // Rows left from an earlier run could otherwise match the codes below.
    await variants.clear();
    await variants.bulkPut([offlineVariant(112), offlineVariant(12), offlineVariant(3, { barCode: '628' })]);
    const skusOf = async (code: string) =>
      (await service.fetchSearchedVariant(HERE, code, {}))?.map(({ sku }) => sku);

    // A code has to equal a whole SKU or barcode. "628" is the barcode of variant 3, while "1"
    // finds nothing although the SKUs 12 and 112 contain it.
    expect([await skusOf('12'), await skusOf('628'), await skusOf('1')]).toEqual([['12'], ['3'], []]);
    // Sends the request for the scale format without waiting for it, so the test can answer it
    // before the next search reads the setting.
    service.setRequiredPaymentState();
    server
      .expectOne('/api/configurations/weighted-product')
      .flush({ starter: 2, hasCheckDigit: true, lastDigits: 'Weight', decimalNumberDigits: 3 });
    // After the starter 2 comes the SKU 112. The digits behind it aren't part of the SKU, and no
    // stored variant has the complete code.
    expect(await skusOf('2112012347')).toEqual(['112']);

    const parts = [12, 3].map((productVariantId) => ({ productVariantId, rate: 1 }));
    // The variants come back in the order of the parts, 12 before 3, not in the order of their
    // ids.
    expect(await service.mapProductVariantInComposite(parts)).toMatchObject([
      { ProductVariant: { id: 12 } },
      { ProductVariant: { id: 3 } },
    ]);
    // One part that isn't stored rejects the whole call, and the message names its id.
    await expect(service.mapProductVariantInComposite([{ productVariantId: 99, rate: 1 }])).rejects.toThrow(
      '99',
    );
  });
});
