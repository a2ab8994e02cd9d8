import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Creates a product that has the given variant as its only variant. The cart needs a whole product, but a search
 * returns single variants. For a pack, the result isn't enough, because the cart also needs the variant of the unit in
 * the pack.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
