import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../products/variant-types';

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

/**
 * What the device says of a look-up. While the back end may still answer, it speaks only of goods that it can sell
 * by itself, and never says that there are none.
 */
export function deviceAnswer(
  found: readonly ProductVariant[] | undefined,
  isOnline: boolean,
): readonly ProductVariant[] | undefined {
  if (!isOnline) return found;
  const own = found?.filter((variant) => !variant.trackType && needOf(variant, true) !== 'network');
  return own?.length ? own : undefined;
}

function hasSerials({ ProductVariantToStockLocations: [row] }: ProductVariant): boolean {
  return row?.VariantToTracks?.some(({ quantity }) => quantity > 0) ?? false;
}
