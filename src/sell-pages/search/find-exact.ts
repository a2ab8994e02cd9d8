import type { ProductVariant } from '../../products/variant-types';

/**
 * Finds the variant whose barcode or SKU is exactly this code. A barcode comes first, in case another product has the
 * same text as its SKU.
 */
export function findExact(variants: readonly ProductVariant[], code: string): ProductVariant | undefined {
  return variants.find(({ barCode }) => barCode === code) ?? variants.find(({ sku }) => sku === code);
}
