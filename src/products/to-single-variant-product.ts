import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Creates a product that has the given variant as its only variant. The cart needs a whole product, but a search
 * returns single variants. Don't add packs to the cart in this way: for a pack, the product also has to contain the
 * variant of a single unit.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
