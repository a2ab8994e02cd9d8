import type { CatalogProduct, ProductVariant } from './variant-types';

/**
 * Creates a product that has the given variant as its only variant. The cart needs a whole product, but a search
 * returns single variants. Don't use this function for a pack, such as a pack of 6 bottles, because the cart then also
 * needs the variant for a single bottle.
 */
export function toSingleVariantProduct(variant: ProductVariant): CatalogProduct {
  const { Product: product } = variant;
  if (!product) throw new Error(`The variant with SKU ${variant.sku} was loaded without its product.`);
  return { ...product, ProductVariants: [variant] };
}
