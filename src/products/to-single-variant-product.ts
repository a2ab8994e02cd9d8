import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Returns the product of a variant that a search has found. The product contains only this variant, which is enough for
 * most cart lines. Packs are an exception: their cart lines also need the unit inside the pack.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
