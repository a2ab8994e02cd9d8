import type { ProductVariant } from '../../products/variant-types';

/** The variant with this whole code: a barcode goes before a SKU that happens to be the same. */
export function findExact(variants: readonly ProductVariant[], code: string): ProductVariant | undefined {
  return variants.find(({ barCode }) => barCode === code) ?? variants.find(({ sku }) => sku === code);
}
