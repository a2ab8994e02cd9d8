import type { ProductVariant } from '../../products/variant-types';

/**
 * Finds the variant with this barcode or SKU. Barcodes come first, because another product may have the same code as
 * its SKU.
 */
export function findExact(variants: readonly ProductVariant[], code: string): ProductVariant | undefined {
  return variants.find(({ barCode }) => barCode === code) ?? variants.find(({ sku }) => sku === code);
}
