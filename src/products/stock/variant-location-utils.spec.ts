/*
 * Checks which stock row and which promotion are picked for a location when a product has an
 * ordinary variant and a pack. Their rows have the IDs 1 and 22, so each result shows which
 * variant it came from.
 */
import { expect, it } from 'vitest';
import { VariantType } from '../../core/app-constants';
import { ELSEWHERE, HERE, productVariant, stockRow } from '../variant-data.testing';
import type { VariantPromotion } from '../variant-types';
import {
  findActivePromotion,
  findLineStockLocation,
  findVariantStockLocation,
} from './variant-location-utils';

const pack = productVariant(2, {
  type: VariantType.Package,
  ProductVariantToStockLocations: [stockRow({ id: 22 })],
});
const product = { ProductVariants: [productVariant(1), pack] };

it('finds the record with a variant’s stock and prices at the requested location', () => {
  expect(findVariantStockLocation(product, String(HERE))).toMatchObject({ id: 1 });
  // An explicit index that points at a pack gives `null`. Without an index, as in the next call,
  // position 0 is used even if it holds a pack.
  expect(findVariantStockLocation(product, HERE, 1)).toBeNull();
  expect(findVariantStockLocation({ ProductVariants: [pack] }, HERE)).toMatchObject({ id: 22 });
  expect(findVariantStockLocation(product, ELSEWHERE)).toBeNull();
  expect(findLineStockLocation(product, { variant: pack }, HERE, 0)).toMatchObject({ id: 22 });
});

it('if several promotions apply at the requested location, uses the first one in the variant’s list', () => {
  // Empty dates set no limits, so the result doesn't depend on the clock.
  const promotion = (id: number, isAllLocations: boolean, stockLocationId = HERE): VariantPromotion => ({
    id,
    name: `Promotion ${id}`,
    type: 'simple',
    discountType: 'percentage',
    amount: 10,
    quantity: 0,
    startDate: '',
    endDate: '',
    isAll: 0,
    itemType: 'product',
    itemIds: [1],
    isAllLocations,
    PromotionStockLocations: [{ stockLocationId }],
  });
  // Promotion 1 applies only elsewhere and is skipped. Promotion 2 applies everywhere, whatever
  // its own list says, and comes before promotion 3, which would also match.
  const promotions = [promotion(1, false, ELSEWHERE), promotion(2, true, ELSEWHERE), promotion(3, false)];
  const promoted = { ProductVariants: [productVariant(1, { promotions }), pack] };
  expect(findActivePromotion(promoted, String(HERE))?.id).toBe(2);
  expect(findActivePromotion(product, HERE)).toBeNull();
});
