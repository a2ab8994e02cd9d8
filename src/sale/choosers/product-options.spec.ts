/*
 * Checks how `optionRows`, `listVariants` and `findVariant` work together on one product whose
 * stored options and attributes differ in format and order.
 */
import { expect, it } from 'vitest';
import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { productVariant } from '../../products/variant-data.testing';
import type { CatalogProduct } from '../../products/variant-types';
import { findVariant, listVariants, optionRows } from './product-options';

/**
 * Length comes first and has no `optionId`, so it is matched by name. Waist has a different name
 * than the product's option, so only its ID 7 matches.
 */
const attributes = (waist: string | number, length: string | number) => ({
  variantAttributes: JSON.stringify([
    { option: 'Length', value: length },
    { optionId: 7, option: 'Waist, in inches', value: waist },
  ]),
});

/**
 * Variants 1, 2 and 6 must be left out: one has no attributes, one is a pack with the same values
 * as variant 3, and one has an unknown option.
 */
const jeans: CatalogProduct = {
  id: 4,
  name: 'Jeans',
  type: ProductType.VARIANT,
  VariantOptions: [
    { id: 7, option: 'Waist', values: '[32,34]' },
    { id: 8, option: 'Length', values: ['32', '34'] },
  ],
  ProductVariants: [
    productVariant(1, { variantAttributes: '[]' }),
    productVariant(2, { ...attributes(32, 32), type: VariantType.Package }),
    productVariant(3, attributes(32, 32)),
    productVariant(4, attributes(34, '32')),
    productVariant(5, attributes('32', 34)),
    productVariant(6, {
      variantAttributes: JSON.stringify([{ optionId: 9, option: 'Colour', value: '34' }]),
    }),
  ],
};

it('finds a variant by its option values, whether these are stored as numbers or as strings', () => {
  expect(optionRows(jeans)).toEqual([
    { name: 'Waist', values: ['32', '34'] },
    { name: 'Length', values: ['32', '34'] },
  ]);
  const found = [
    ['32', '32'],
    ['34', '32'],
    ['32', '34'],
    ['34', '34'],
  ].map((chosen) => findVariant(listVariants(jeans), chosen)?.id);
  // Variants 4 and 5 have swapped values, which shows that the order counts. No variant has 34 and
  // 34.
  expect(found).toEqual([3, 4, 5, undefined]);
});
