import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * A search returns single variants. Creates the product for such a variant, with only this variant in its list. This is
 * enough for most cart lines. Only packs also need the unit inside the pack.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
