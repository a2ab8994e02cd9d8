import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../offline/catalogue/variants/variant-types';

/** What a picked product needs before it can be a line of the cart. */
export type ProductNeed =
  | 'nothing'
  | 'extras'
  | 'serials'
  /** the record of its product, which tells what is in a pack */
  | 'product'
  /** the same, and there is no network to get it over */
  | 'network';

export function needOf(variant: ProductVariant, isOffline: boolean): ProductNeed {
  if (variant.type === VariantType.Package) return isOffline ? 'network' : 'product';
  if (variant.type !== VariantType.Child) return 'nothing';
  if (variant.trackType !== TrackType.SERIAL)
    return variant.VariantExtraLocations?.length ? 'extras' : 'nothing';
  // With nothing to choose from, the cart says that it is sold out.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

function hasSerials({ ProductVariantToStockLocations: [row] }: ProductVariant): boolean {
  return row?.VariantToTracks?.some(({ quantity }) => quantity > 0) ?? false;
}
