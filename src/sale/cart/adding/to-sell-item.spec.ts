/*
 * Checks how a picked variant turns into a cart item, and how a pack is prepared for that step. A
 * box first goes through `buildPackageLine`, and the result is handed to `mapProductToCartItem` as
 * the cashier's choice. A single variant is passed without a choice. The box takes its stock and
 * serial numbers from the can it contains.
 */
import { expect, it } from 'vitest';
import { TrackType, VariantType } from '../../../core/app-constants';
import { ProductType } from '../../../core/app-enums';
import { toSingleVariantProduct } from '../../../products/to-single-variant-product';
import { ELSEWHERE, HERE, productVariant, stockRow } from '../../../products/variant-data.testing';
import type { CatalogProduct } from '../../../products/variant-types';
import { buildPackageLine, mapProductToCartItem } from './to-sell-item';

const register = { stockLocationId: HERE };

/** Creates a product that is sold in single cans and in boxes of six cans. There are 23 cans in stock. */
function cola(tracks?: { trackNo: string; quantity: number }[]) {
  // Without `tracks`, `trackType` stays undefined. The row of the other location comes first on
  // purpose of the check: code that simply took the first row would miss the 23 cans and their
  // serial numbers.
  const can = productVariant(1, {
    name: 'Cola',
    trackType: tracks && TrackType.SERIAL,
    ProductVariantToStockLocations: [
      stockRow({ stockLocationId: ELSEWHERE }),
      stockRow({ quantity: 23, VariantToTracks: tracks }),
    ],
    VariantToPackages: [{ packageVariantId: 2, productVariantId: 1, rate: 6 }],
  });
  const box = productVariant(2, {
    name: 'Box',
    type: VariantType.Package,
    ProductVariantToStockLocations: [stockRow({ retailPrice: 50, wholeSalePrice: 45 })],
  });
  const product: CatalogProduct = {
    id: 4,
    name: 'Cola',
    type: ProductType.SIMPLE,
    ProductVariants: [can, box],
  };
  return { can, box, product };
}

it('a box of six cans gets its own name, prices and stock in the cart, not those of a single can', () => {
  const { box, product } = cola();
  const before = JSON.stringify(product);
  const item = mapProductToCartItem(product, box, register, buildPackageLine(box, product));
  // 23 cans fill three boxes, because 23 / 6 is rounded down.
  expect(item).toMatchObject({
    name: 'Box',
    retailPrice: 50,
    wholeSalePrice: 45,
    variant: {
      id: 2,
      name: 'Cola-Box',
      ProductVariantToStockLocations: [{ quantity: 3 }],
      VariantToPackages: [{ rate: 6, ProductVariant: { id: 1 } }],
    },
  });
  expect(JSON.stringify(product)).toBe(before);

  // The copy keeps ID 2, so the lookup still finds the listed box, which is called "Box". The new
  // name therefore has to come from the package line. It already begins with "Cola", so no prefix
  // is added.
  const named = { ...box, name: 'Cola × 6' };
  const namedItem = mapProductToCartItem(product, named, register, buildPackageLine(named, product));
  expect(namedItem.variant.name).toBe('Cola × 6');
});

it('a variant without a wholesale price uses its retail price instead', () => {
  // The `?? 0` in `mapProductToCartItem` would keep a price of 0, so the expected 10 has to come
  // from `getPriceBySellType`.
  const lamp = productVariant(3, { ProductVariantToStockLocations: [stockRow({ wholeSalePrice: 0 })] });
  const item = mapProductToCartItem(toSingleVariantProduct(lamp), lamp, register);
  expect(item).toMatchObject({ retailPrice: 10, wholeSalePrice: 10 });
});

it('a cart item contains only the serial numbers that the cashier has chosen', () => {
  const serials = ['A', 'B', 'C'].map((trackNo) => ({ trackNo, quantity: 1 }));
  const { can, box, product } = cola(serials);
  const tracksOf = (...args: Parameters<typeof mapProductToCartItem>) =>
    mapProductToCartItem(...args).variant.ProductVariantToStockLocations.map((row) => row.VariantToTracks);

  const choice = buildPackageLine(box, product);
  expect(choice.variant).toMatchObject({
    trackType: TrackType.SERIAL,
    ProductVariantToStockLocations: [{ VariantToTracks: serials }],
  });
  expect(mapProductToCartItem(product, box, register, choice).sku).toBe(can.sku);
  expect(tracksOf(product, box, register, choice)).toEqual([serials]);
  // Without a choice, the stock row stays but its list of serial numbers is empty. `[[]]` means
  // one such row, whereas `[]` would mean no row at all.
  expect(tracksOf(product, can, register)).toEqual([[]]);
});
