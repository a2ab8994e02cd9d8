import type { SellingPoint } from '../../products/stock/stock-availability';
import { toOfflineProductVariant } from '../../products/to-offline-product-variant';
import type { ProductVariant } from '../../products/variant-types';
import type { CartLine } from '../../sale/cart/cart-line';
import { toExtraLocation } from '../../sale/cart/totals/library-cart';
import { type SoldVariant, toSoldVariant } from '../offline/sold-variant';
import { soldCodes } from './sold-tracks';

/**
 * Returns a copy of the product on a cart line, with the chosen extras. The copy is stored with the sale, because the
 * app needs it to complete the sale offline if the product isn't in the device's database yet. The array is empty if
 * `variant.Product` is missing.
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
 * Copies the serial numbers and batches of a pack, such as a six-pack, to the variant for a single unit. The cart
 * stores them with the pack, but an offline sale needs them with the single unit.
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
