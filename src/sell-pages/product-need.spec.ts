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
const withExtras = {
  VariantExtraLocations: [{ extraId: 1, productVariantId: 1, stockLocationId: 1, price: 2 }],
};
const holding = (quantity: number) => ({
  ProductVariantToStockLocations: [stockRow({ VariantToTracks: [{ trackNo: 'A', quantity }] })],
});
const of = (type: ProductType) => ({ Product: { type } as Product });

it.each<[string, Partial<ProductVariant>, string]>([
  ['a plain product', {}, 'nothing'],
  ['a product with batches', batch, 'nothing'],
  ['a composite product', composite, 'nothing'],
  ['a product with extras', withExtras, 'extras'],
  ['a product with batches and extras', { ...batch, ...withExtras }, 'extras'],
  ['a product with serial numbers and extras', { ...serial, ...withExtras, ...of('simple') }, 'serials'],
  ['a variant with serial numbers', { ...serial, ...of('variable'), ...holding(1) }, 'serials'],
  ['a variant whose serial numbers are all sold', { ...serial, ...of('variable'), ...holding(0) }, 'nothing'],
  ['a pack', pack, 'product'],
])('knows which choice or data is still needed before %s can be added to the cart', (_, fields, need) => {
  expect(missingFor(productVariant(1, fields), false)).toBe(need);
  expect(missingFor(productVariant(1, fields), true)).toBe(need === 'product' ? 'network' : need);
});
