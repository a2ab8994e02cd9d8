import type { CatalogProduct, ProductVariant } from './variant-types';

/** What was found is all that a line needs of its product, unless it is a pack. */
export function productAround(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`${variant.sku} came without its product.`);
  return { ...product, ProductVariants: [variant] };
}
