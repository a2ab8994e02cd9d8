/*
 * Checks the conversion of device records into the cart's format, which the cart's calculations
 * rely on. Each test builds small records, runs them through the real converters without mocks,
 * and compares only the fields that matter to its rule. The cases cover compound taxes, tracked
 * stock and nested packs.
 */
import { expect, it } from 'vitest';
import { TrackType, VariantType } from '../../../core/app-constants';
import { offlineVariant } from '../../../products/variant-data.testing';
import { mapVariantToCartVariant, toCartTax } from './to-cart-variant';

it('a combined tax (a simple tax and a compound tax on top of it) becomes two tax lines in the cart', () => {
  const state = { id: 1, name: 'State', rate: 10 };
  const city = { id: 2, name: 'City', rate: 5 };
  // The combined rate is 15.5 and not 15, because the city's 5 % also applies to the state tax: 10
  // + 5 % of 110 = 15.5. The converter doesn't calculate this sum, it only divides the given rate
  // by 100.
  const tax = { id: 9, name: 'Both', rate: 15.5, coumpoundTaxLineId: 2, compoundTax: city };
  const expected = {
    rate: 0.155,
    taxLines: [
      { id: 1, taxId: 1, rate: 0.1, type: 'Simple' },
      { id: 2, taxId: 2, rate: 0.05, type: 'Compound' },
    ],
  };
  expect(toCartTax({ ...tax, taxLines: [state] })).toMatchObject(expected);
  // Here the compound tax is already among the tax lines. It must be marked as compound in place
  // and not appended again, or the city tax would be listed twice.
  expect(toCartTax({ ...tax, taxLines: [state, city] })).toMatchObject(expected);
  expect(toCartTax(null)).toEqual({ rate: 0, taxLines: [] });
});

it('the stock of a variant counts only unsold serial numbers and gift card codes', () => {
  const unit = offlineVariant(1);
  const [row] = unit.productVariantToStockLocations;
  if (!row) throw new Error('The test variant has no stock record.');
  const tracked = {
    ...unit,
    productVariantToStockLocations: [
      { ...row, variantToTracks: [1, 1, 0].map((quantity, id) => ({ id, trackNo: `S${id}`, quantity })) },
    ],
  };
  const pack = offlineVariant(2, {
    type: VariantType.Package,
    trackType: TrackType.SERIAL,
    variantToPackages: [
      { id: 7, packageVariantId: 2, productVariantId: 1, rate: 6, productVariant: tracked },
    ],
    ecards: [
      { id: 1, code: 'sold', isSold: true },
      { id: 2, code: 'free', isSold: false },
    ],
  });
  // The serial numbers come from the unit inside the pack, so the quantities 1 + 1 + 0 give 2. The
  // sold serial number stays in `trackDetails`, which must have exactly three entries.
  expect(mapVariantToCartVariant(pack, row, [], 'kg')).toMatchObject({
    availableQuantity: 2,
    trackDetails: [{ trackNo: 'S0', availableQuantity: 1, quantity: 0 }, {}, {}],
    packs: [{ id: 7, variantId: 1, productId: 1, rate: 6, sku: '1', type: 'simple' }],
    eCards: [{ id: 2, code: 'free' }],
    imageUrl: '/assets/images/default_product_icon.svg',
    unit: '',
  });
});

it('the cart stores the contents of a pack, even if the pack is only one part of a composite product', () => {
  const box = offlineVariant(2, {
    type: VariantType.Package,
    variantToPackages: [{ id: 7, packageVariantId: 2, productVariantId: 1, rate: 6 }],
  });
  const parts = [
    { productVariantId: 2, rate: 1, productVariant: box },
    { productVariantId: 3, rate: 1, productVariant: offlineVariant(3) },
  ];
  const basket = offlineVariant(4, { type: VariantType.Composite });
  const [row] = basket.productVariantToStockLocations;
  if (!row) throw new Error('The test basket has no stock record.');
  const { packs } = mapVariantToCartVariant(
    { ...basket, product: { ...basket.product, variantToComposites: parts } },
    row,
    [],
    'kg',
  );
  // The `id` is the pack's variant ID 2, which replaces the link ID 7. Variant 3 isn't a pack, so
  // it must add no entry.
  expect(packs).toMatchObject([{ id: 2, variantId: 1, rate: 6 }]);
});
