import type { SellingPoint } from '../../products/stock/stock-availability';
import { toOfflineProductVariant } from '../../products/to-offline-product-variant';
import type { ProductVariant } from '../../products/variant-types';
import type { CartLine } from '../../sale/cart/cart-line';
import { toExtraLocation } from '../../sale/cart/totals/library-cart';
import { type SoldVariant, toSoldVariant } from '../offline/sold-variant';
import { soldCodes } from './sold-tracks';

/**
 * Returns the product of a cart line in the format that an offline sale needs. An offline sale normally reads its
 * products from the device's database. But a new product may not be in the database yet, so the app stores this copy
 * together with the sale.
 */
export function toStoredVariants(line: CartLine, { stockLocationId }: SellingPoint): SoldVariant[] {
  const { variant, extras } = line;
  const { Product } = variant;
  if (!Product) return [];
  const place = { productVariantId: variant.id, stockLocationId };
  const sold = toOfflineProductVariant({
    ...variant,
    Product,
    VariantToPackages: withTracks(variant),
    VariantExtraLocations: extras.map((entry) => toExtraLocation(entry, entry.price, place)),
    Ecards: soldCodes(line),
  });
  return [toSoldVariant(sold, stockLocationId)];
}

/**
 * Copies the serial numbers and batches of a package, such as a six-pack, to the variant for a single unit. The cart
 * stores them with the package, but an offline sale needs them with the single unit.
 */
function withTracks({
  VariantToPackages: links,
  ProductVariantToStockLocations: [own],
}: ProductVariant): ProductVariant['VariantToPackages'] {
  return links?.map(({ ProductVariant: unit, ...link }) => ({
    ...link,
    ProductVariant: unit && {
      ...unit,
      ProductVariantToStockLocations: unit.ProductVariantToStockLocations.map((row) => ({
        ...row,
        VariantToTracks: own?.VariantToTracks,
      })),
    },
  }));
}
