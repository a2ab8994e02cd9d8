import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Creates a product that contains only the given variant, because a search returns variants without the other variants
 * of their products. This is enough for most cart lines. Only a pack also needs the variant of the unit inside it.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
