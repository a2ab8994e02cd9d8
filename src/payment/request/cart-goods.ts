import { toOfflineProductVariant } from '../../products/to-offline-product-variant';
import type { ProductVariant } from '../../products/variant-types';
import { type SoldVariant, toSoldVariant } from '../offline/sold-goods';
import type { CartLine } from '../../sale/cart/cart-line';
import { toExtraLocation } from '../../sale/cart/totals/library-cart';
import type { SellingPoint } from '../../products/stock/stock-availability';
import { soldCodes } from './sold-tracks';

/** What a line sells as the cart knows it, in the form in which the device looks goods up. */
export function cartGoods(line: CartLine, { stockLocationId }: SellingPoint): SoldVariant[] {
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

/** In the cart a pack itself has the serial numbers and batches of its units. */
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
