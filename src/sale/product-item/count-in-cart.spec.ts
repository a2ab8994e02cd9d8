/*
 * Checks how cart lines are added up into the counters of each product, with packs and single
 * units mixed in one cart.
 */
import { expect, it } from 'vitest';
import { VariantType } from '../../core/app-constants';
import { productVariant } from '../../products/variant-data.testing';
import { countInCart } from './count-in-cart';

const unit = productVariant(1);
/**
 * The link names the pack's own ID as packageVariantId, because the rate is looked up by that ID.
 */
const pack = (id: number, rate: number) =>
  productVariant(id, {
    type: VariantType.Package,
    VariantToPackages: [{ packageVariantId: id, productVariantId: unit.id, rate }],
  });

it('counts the packs of a product in the cart separately from its single units', () => {
  const other = productVariant(9, { productId: 9 });
  const counted = countInCart([
    { variant: pack(2, 6), quantity: 2 },
    { variant: unit, quantity: 2.5 },
    { variant: other, quantity: 1 },
    { variant: pack(3, 12), quantity: 1 },
    { variant: unit, quantity: 0.5 },
  ]);
  // Units are 2.5 + 0.5 = 3 and come first, although a pack was added before them. Packs are 2 + 1
  // = 3, and the rate 6 of the first pack stays when the pack of 12 follows.
  expect(Object.fromEntries(counted)).toEqual({
    4: [
      { isPack: false, quantityCount: 3, rateCount: 1 },
      { isPack: true, quantityCount: 3, rateCount: 6 },
    ],
    9: [{ isPack: false, quantityCount: 1, rateCount: 1 }],
  });
});
