import type { ProductVariant } from '../../products/variant-types';

/**
 * Finds the variant whose barcode or SKU is exactly this code. Checks the barcodes first, in case the SKU of one
 * product is the same as the barcode of another.
 */
export function findExact(variants: readonly ProductVariant[], code: string): ProductVariant | undefined {
  return variants.find(({ barCode }) => barCode === code) ?? variants.find(({ sku }) => sku === code);
}
