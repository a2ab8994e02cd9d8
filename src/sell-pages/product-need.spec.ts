/*
 * Checks `missingFor` with variants that differ from the default test variant only in the fields
 * named in each row. Every row runs twice, online and offline, so one expected value covers both
 * cases.
 */
import { expect, it } from 'vitest';
import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import { productVariant, stockRow } from '../products/variant-data.testing';
import type { Product, ProductVariant } from '../products/variant-types';
import { missingFor } from './product-need';

const serial = { trackType: TrackType.SERIAL };
const batch = { trackType: TrackType.BATCH };
const pack = { type: VariantType.Package };
const composite = { type: VariantType.Composite };
/**
 * Combined with `serial`, this shows the order of the checks: serial numbers win over extras,
 * whereas batches don't.
 */
const withExtras = {
  VariantExtraLocations: [{ extraId: 1, productVariantId: 1, stockLocationId: 1, price: 2 }],
};
/**
 * With 0, the serial number is still listed but has no stock, so the result depends on the
 * quantity and not on whether the list is empty.
 */
const holding = (quantity: number) => ({
  ProductVariantToStockLocations: [stockRow({ VariantToTracks: [{ trackNo: 'A', quantity }] })],
});
/**
 * The cast is enough here because `missingFor` reads nothing but `type` from the product.
 */
const of = (type: ProductType) => ({ Product: { type } as Product });

it.each<[string, Partial<ProductVariant>, string]>([
  ['a plain product needs no choice', {}, 'nothing'],
  ['a product with batches needs no choice', batch, 'nothing'],
  ['a composite product needs no choice', composite, 'nothing'],
  ['a product with extras needs a choice of extras', withExtras, 'extras'],
  ['a product with batches and extras needs a choice of extras', { ...batch, ...withExtras }, 'extras'],
  [
    'a product with serial numbers and extras needs a serial number',
    { ...serial, ...withExtras, ...of('simple') },
    'serials',
  ],
  [
    'a variant with serial numbers needs a serial number',
    { ...serial, ...of('variable'), ...holding(1) },
    'serials',
  ],
  [
    'a variant whose serial numbers are all sold needs no choice',
    { ...serial, ...of('variable'), ...holding(0) },
    'nothing',
  ],
  ['a pack needs the full record of its product', pack, 'product'],
])('knows what is still needed to add a product to the cart: %s', (_, fields, need) => {
  expect(missingFor(productVariant(1, fields), false)).toBe(need);
  // Offline, only the pack's answer changes, from "product" to "network".
  expect(missingFor(productVariant(1, fields), true)).toBe(need === 'product' ? 'network' : need);
});
