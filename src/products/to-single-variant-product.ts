import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Creates a product with only this variant. Don't use this function for a six-pack, because the cart then also needs
 * the single bottle.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
