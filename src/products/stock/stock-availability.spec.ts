/*
 * Pins down how much stock the register's location has and whether a quantity may be sold. The
 * first table covers single variants, the second covers composite products limited by their parts,
 * and the third covers the bare comparison of requested and available units.
 */
import { describe, expect, it } from 'vitest';
import { TrackType } from '../../core/app-constants';
import { compositeVariant, HERE, part, productVariant, stockRow } from '../variant-data.testing';
import {
  getAvailableQuantity,
  getCompositeAvailableQuantity,
  hasSufficientStock,
  isStockSufficient,
} from './stock-availability';

const register = { stockLocationId: HERE };
/**
 * The oversold batch counts as 0, so the total is 3 + 0 + 1 = 4. A plain sum would give 2.
 */
const VariantToTracks = [3, -2, 1].map((quantity) => ({ trackNo: String(quantity), quantity }));
const tracked = productVariant(1, {
  trackType: TrackType.BATCH,
  ProductVariantToStockLocations: [stockRow({ VariantToTracks })],
});
const oversold = productVariant(1, { ProductVariantToStockLocations: [stockRow({ quantity: -5 })] });
const uncounted = productVariant(1, { manageStockLevel: false });
const absent = productVariant(1, { ProductVariantToStockLocations: [] });

describe('the stock of a variant at the register’s location', () => {
  it.each([
    ['with batches, counting an oversold batch as 0', tracked, 4, true],
    ['of which too many units were sold', oversold, -5, false],
    ['whose stock the app doesn’t keep track of', uncounted, 0, true],
    ['that the location doesn’t sell', absent, 0, false],
  ])('returns the quantity in stock for a variant %s', (_, variant, quantity, canSell) => {
    expect(getAvailableQuantity(register, variant)).toBe(quantity);
    expect(hasSufficientStock(register, variant)).toBe(canSell);
  });

  const uncountedPart = part(0, 1, { manageStockLevel: false });
  // The scarcest part decides. In the second case, 13 units at 3 per product are enough for 4
  // products, fewer than the other parts allow. A part whose stock isn't tracked sets no limit,
  // and without parts the result is 0.
  it.each([
    [[part(0), part(5)], 0],
    [[part(13, 3), part(5), part(8)], 4],
    [[uncountedPart, part(7)], 7],
    [[], 0],
  ])(
    'returns how many composite products can be made from the parts in stock (case %#)',
    (parts, quantity) => {
      const composite = compositeVariant(9, parts);
      expect(getCompositeAvailableQuantity(register, composite)).toBe(quantity);
      // One more than can be made must be refused.
      expect(hasSufficientStock(register, composite, quantity + 1)).toBe(false);
    },
  );

  // With tracked stock, the request must not exceed what is available, and this holds below zero
  // too: -3 against -2 passes, but -1 against -2 fails. Requesting 0 with 0 in stock is refused
  // although the numbers are equal, and an unknown stock is refused even for -3.
  it.each([
    [5, 0, false, true],
    [3, 3, true, true],
    [4, 3, true, false],
    [0, 3, true, true],
    [0, 0, true, false],
    [-1, 0, true, true],
    [0, -2, true, false],
    [-1, -2, true, false],
    [-3, -2, true, true],
    [-3, undefined, true, false],
  ])(
    'decides whether %d units can be sold with %d in stock (the app keeps track of the stock: %s): %s',
    (requested, available, isManaged, expected) => {
      expect(isStockSufficient(requested, available, isManaged)).toBe(expected);
    },
  );
});
