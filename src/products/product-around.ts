import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Returns the product of a variant that was found by a search, with this variant as its only one. A cart line needs no
 * other variants, except when the variant is a pack: its unit is then missing.
 */
export function productAround(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`${variant.sku} came without its product.`);
  return { ...product, ProductVariants: [variant] };
}
