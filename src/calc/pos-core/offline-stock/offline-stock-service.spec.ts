/*
 * Checks the stock updates of offline sales, using cart lines that the sell cart service maps from
 * test variants. Small helpers build the lines and parts and request the updates for one location,
 * so each test states just the fields it is about.
 */
import { describe, expect, it } from 'vitest';
import { extraOf, variantOf } from '../cart/cart-data.testing';
import type { CartLineItem, CartVariant, ContainedVariant } from '../cart/cart-types';
import { sellCartService } from '../cart/sell-cart-service';
import { offlineStockService } from './offline-stock-service';

const LOCATION = 4;

function lineOf(changes: Partial<CartVariant>, quantity = 1): CartLineItem {
  return sellCartService.mapVariantToLineItem(variantOf(10, 1, changes), 'Retail', { quantity });
}

/**
 * The default `id` of 1 matters only for packs: a pack belongs to a composite part if its `id`
 * equals the `variantId` of that part.
 */
function partOf(variantId: number, rate: number, changes: Partial<ContainedVariant> = {}): ContainedVariant {
  const name = `Part ${variantId}`;
  return {
    id: 1,
    productId: 1,
    variantId,
    rate,
    name,
    sku: name,
    type: 'child',
    availableQuantity: 9,
    ...changes,
  };
}

function updatesOf(...lines: CartLineItem[]) {
  return offlineStockService.getQuantityUpdatesForStockLocation(lines, LOCATION);
}

describe('OfflineStockService', () => {
  it('a sale lowers the stock of an extra if the extra is also sold as a separate product', () => {
    const product = { ...extraOf(2, 500), isPartOfOtherProduct: true, rate: 0.5 };
    const line = lineOf({ type: 'child', extras: [product, extraOf(1, 501)] }, 4);
    // Mapping a variant sets the quantity of its extras to 0, so the test must choose a quantity
    // itself. Otherwise the expected change would be 0.
    const extras = line.extras.map((extra) => ({ ...extra, quantity: 3 }));

    // Updates for extras come before the update of the line itself. `none` catches further updates
    // and must be empty, because extra 501 isn't linked to a product.
    const [extra, own, ...none] = updatesOf({ ...line, extras });
    // Rate 0.5 × 3 extras per unit × 4 units gives 6. `variantToInvoiceId` is the variant of the
    // line, not that of the extra.
    expect(extra).toEqual({
      productVariantId: 500,
      quantityChanged: 6,
      stockLocationId: LOCATION,
      variantType: 'child',
      variantToInvoiceId: 1,
    });
    expect(own).toEqual({
      productVariantId: 1,
      quantityChanged: 4,
      stockLocationId: LOCATION,
      variantType: 'child',
      variantToInvoiceId: 1,
      variantDetails: [],
      ecards: [],
      variantToTracks: [],
    });
    expect(none).toEqual([]);
  });

  it('selling a pack or a composite product lowers the stock of the products inside it', () => {
    // The ID 20 links this box to the part with variant ID 20 below.
    const boxOfSix = partOf(60, 6, { id: 20 });
    const parts = [partOf(20, 2, { type: 'package' }), partOf(30, 0.5, { type: 'package' })];
    const [pack, composite, withPacks] = updatesOf(
      lineOf({ type: 'package', packs: [boxOfSix, partOf(61, 12)] }),
      lineOf({ type: 'composite', composites: parts }),
      lineOf({ type: 'composite', composites: [...parts, partOf(40, 3)], packs: [boxOfSix] }),
    );

    // Only the first pack counts, so variant 61 is absent.
    expect(pack?.variantDetails).toEqual([{ productVariantId: 60, rate: 6 }]);
    expect(composite?.variantDetails).toEqual([
      { productVariantId: 20, rate: 2, productVariant: { id: 20, type: 'package' } },
      { productVariantId: 30, rate: 0.5, productVariant: { id: 30, type: 'package' } },
    ]);
    // Once the line has packs, part 20 is joined with its box of 6. Part 30 is a package without a
    // matching pack and yields no entry, while part 40 isn't a package and stays as it is.
    expect(withPacks?.variantDetails).toEqual([
      {
        productVariantId: 20,
        rate: 2,
        productVariant: { id: 20, type: 'package', productVariantId: 60, rate: 6 },
      },
      { productVariantId: 40, rate: 3, productVariant: { id: 40, type: 'child' } },
    ]);
  });

  it('two cart lines with the same kind of digital gift card never sell the same card twice', () => {
    // Cards 1 and 3 share the code B but have different IDs. The second line is still expected to
    // get a B, so a repeated code alone must not block a card.
    const eCards = ['A', 'B', 'C', 'B'].map((code, id) => ({ id, code }));
    const updates = updatesOf(lineOf({ eCards }, 2), lineOf({ eCards }, 2), lineOf({}));

    expect(updates.map(({ ecards }) => ecards?.map(({ code }) => code))).toEqual([
      ['A', 'B'],
      ['C', 'B'],
      [],
    ]);
  });

  it('the stock update for a sale shows which serial numbers were sold', () => {
    const trackDetails = [
      { id: 5, trackNo: 'S1', availableQuantity: 1, quantity: 1 },
      { id: 6, trackNo: 'S2', availableQuantity: 1, quantity: 0 },
    ];
    const [update] = updatesOf(lineOf({ trackType: 'serial', trackDetails }));
    // The dates in each track are the current time, so the test compares only the listed fields.
    // Serial numbers with quantity 0 stay in the list, and the quantity shows which were sold.
    expect(update?.variantToTracks).toMatchObject([
      { id: 5, trackNo: 'S1', quantity: 1, supplierId: 0, variantToInvoiceTrackId: 5 },
      { id: 6, trackNo: 'S2', quantity: 0 },
    ]);
  });
});
