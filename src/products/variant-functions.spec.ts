/*
 * Checks how stored variants are built into products and then prepared for sale at one location,
 * including tax, extras, composite parts, cost and stock. Unless a test overrides them, a stock
 * row has a retail price of 10, a wholesale price of 9, a cost of 8 and a tax of 15%. Several
 * tests also look at the input after the call, because one function has to leave it alone and
 * another changes it in place.
 */
import { describe, expect, it } from 'vitest';
import { TaxationType } from '../core/app-constants';
import type { PriceConfiguration } from '../core/settings/tax-service';
import {
  compositeVariant,
  ELSEWHERE,
  HERE,
  part,
  productVariant,
  stockRow,
  vat,
} from './variant-data.testing';
import {
  applyPriceConfiguration,
  getAvailableQuantityAtLocation,
  getVariantCostAtLocation,
  mapVariantsToProducts,
} from './variant-functions';

const inclusive: PriceConfiguration = {
  sellTaxStatus: TaxationType.INCLUSIVE,
  costTaxStatus: TaxationType.INCLUSIVE,
};
describe('mapVariantsToProducts', () => {
  it('builds a product with its options and extras from the variants that are stored on the device', () => {
    // The attributes are stored as JSON text. Both variants have the colour red, which must appear
    // only once among the values of the option.
    const attributes = (size: string) =>
      JSON.stringify([
        { optionId: 1, option: 'Size', value: size },
        { optionId: 2, option: 'Colour', value: 'Red' },
      ]);
    const extra = { id: 7, name: 'Gift wrap' };
    // The price equals the location ID, so the two offers can be told apart. The variant has a
    // stock row only at `HERE`, so only that offer finds a tax rate: 5 × 1.15 = 5.75, while the
    // other stays at 6.
    const wrapped = (stockLocationId: number) => ({
      extraId: 7,
      productVariantId: 1,
      stockLocationId,
      price: stockLocationId,
      Extra: extra,
    });
    const small = productVariant(1, {
      variantAttributes: attributes('S'),
      VariantExtraLocations: [wrapped(HERE), wrapped(ELSEWHERE)],
      ProductVariantToStockLocations: [stockRow({ retailPrice: 100 })],
    });
    const medium = productVariant(2, { variantAttributes: attributes('M') });

    // No variant belongs to product 9, so the result must contain product 4 alone.
    const products = mapVariantsToProducts([4, 9], [small, medium], true, [vat]);

    expect(products).toMatchObject([
      {
        id: 4,
        name: 'Shirt',
        VariantOptions: [
          { option: 'Size', id: 1, productId: 4, values: ['S', 'M'] },
          { option: 'Colour', id: 2, productId: 4, values: ['Red'] },
        ],
        ProductVariants: [
          {
            ProductVariantToStockLocations: [{ retailPrice: 115, wholeSalePrice: 10.35 }],
            Extras: [
              { ...extra, VariantExtraLocations: [{ ...wrapped(HERE), price: 5.75 }, wrapped(ELSEWHERE)] },
            ],
          },
          { id: 2 },
        ],
      },
    ]);
    // The second variant has no extra locations, so the property isn't even created.
    expect(products[0]?.ProductVariants[1]).not.toHaveProperty('Extras');
    // The tax was added to a copy. If the stored variant changed too, building the product again
    // would add the tax a second time.
    expect(small.ProductVariantToStockLocations[0]?.retailPrice).toBe(100);
  });
});

describe('applyPriceConfiguration', () => {
  it('a variant has the price of the requested location, with the tax included', () => {
    const sold = productVariant(1, {
      ProductVariantToStockLocations: [
        stockRow({ stockLocationId: ELSEWHERE }),
        stockRow({ retailPrice: 8.7, wholeSalePrice: 4.35 }),
      ],
    });
    // This call returns nothing and changes `sold` itself. The retail price is 8.7 × 1.15 =
    // 10.005, rounded to 10.01, and the wholesale price is 4.35 × 1.15 = 5.0025, rounded to 5. The
    // cost of 9.2 isn't rounded.
    applyPriceConfiguration(sold, [], inclusive, HERE, [vat]);
    expect(sold.ProductVariantToStockLocations).toMatchObject([
      { stockLocationId: HERE, retailPrice: 10.01, wholeSalePrice: 5, cost: 9.2, Tax: { rate: 15 } },
    ]);
    // Taking the tax off again gives the original cost: 9.2 / 1.15 = 8.
    expect(getVariantCostAtLocation(sold, HERE, TaxationType.INCLUSIVE)).toBe(8);
  });

  it('a variant counts as sold out at a location that doesn’t sell it', () => {
    const absent = productVariant(1, {
      ProductVariantToStockLocations: [stockRow({ stockLocationId: ELSEWHERE })],
    });
    // With no row for `HERE`, the first row serves as a template. Its quantity and prices are set
    // to 0, but its cost is kept.
    applyPriceConfiguration(absent, [], {}, HERE);
    expect(absent.ProductVariantToStockLocations).toMatchObject([{ quantity: 0, retailPrice: 0, cost: 8 }]);
  });

  it('if a part belongs to two composite products, tax isn’t added to its price twice', () => {
    const part = productVariant(3);
    // These parts have only an ID. The variant itself is looked up in the `children` of the call.
    const parts = [{ productVariantId: 3, rate: 2 }];
    const composites = [compositeVariant(1, parts), compositeVariant(2, parts)];
    // Both baskets get the same `part` object. If the first call changed it, the second would
    // start from 11.5 and arrive at 13.225.
    for (const basket of composites) applyPriceConfiguration(basket, [part], inclusive, HERE, [vat]);

    for (const basket of composites) {
      const row = basket.Product?.VariantToComposites?.[0]?.ProductVariant?.ProductVariantToStockLocations[0];
      expect(row).toMatchObject({ retailPrice: 11.5, cost: 9.2 });
      // Each basket contains 2 units that cost 8 without tax.
      expect(getVariantCostAtLocation(basket, HERE, TaxationType.INCLUSIVE)).toBe(16);
    }
  });

  it('a product has only the extras that are offered at the location of the sale, and their prices include tax', () => {
    const offered = (stockLocationId: number) => ({
      extraId: 7,
      productVariantId: 1,
      stockLocationId,
      price: 10,
      Extra: { id: 7, name: 'Cheese', productVariantId: 3 },
    });
    const burger = productVariant(1, { VariantExtraLocations: [offered(ELSEWHERE), offered(HERE)] });
    // The extra's price is taxed at the rate of the burger's own row. Variant 3 has to be among
    // the `children`, or the extra would have no `ProductVariant`.
    applyPriceConfiguration(burger, [productVariant(3)], inclusive, HERE, [vat]);
    expect(burger.VariantExtraLocations).toMatchObject([
      { stockLocationId: HERE, price: 11.5, Extra: { ProductVariant: { id: 3 } } },
    ]);
  });
});

// In the first case, 7 units at 2 per basket are enough for 3 baskets, and 4 units at 1 per basket
// for 4, so the result is 3. An untracked variant gives 0 when sold by itself but `Infinity` as a
// part, so that it sets no limit.
it.each([
  ['a composite product, limited by its scarcest part', compositeVariant(9, [part(7, 2), part(4)]), 3],
  [
    'a composite product if the app doesn’t keep track of the stock of its part',
    compositeVariant(9, [part(10, 1, { manageStockLevel: false })]),
    Infinity,
  ],
  ['a variant whose stock the app doesn’t keep track of', productVariant(1, { manageStockLevel: false }), 0],
  [
    'a variant that the location doesn’t sell',
    productVariant(1, { ProductVariantToStockLocations: [] }),
    undefined,
  ],
])('returns the number of units in stock for %s', (_, sold, expected) => {
  expect(getAvailableQuantityAtLocation(sold, HERE)).toBe(expected);
});
