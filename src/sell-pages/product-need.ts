import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../products/variant-types';

/** What is still missing before a product can be added to the cart: a choice of the cashier, or data. */
export type ProductNeed =
  | 'nothing'
  | 'extras'
  | 'serials'
  /** The full record of the pack's product, which says what the pack contains. */
  | 'product'
  /** Also the full record of the product, but the device has no network to load it. */
  | 'network';

export function missingFor(variant: ProductVariant, isOffline: boolean): ProductNeed {
  if (variant.type === VariantType.Package) return isOffline ? 'network' : 'product';
  if (variant.type !== VariantType.Child) return 'nothing';
  if (variant.trackType !== TrackType.SERIAL)
    return variant.VariantExtraLocations?.length ? 'extras' : 'nothing';
  // If no serial number is left, no dialog opens, and the cart then refuses the variant as sold out.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * Returns those products found on the device that can be used now. Without a network, these are all of them. While the
 * device is online, the back end may still have a better answer. So the result then contains only products that the
 * device can sell by itself, and is `undefined` if there are none.
 */
export function usableFromDevice(
  found: readonly ProductVariant[] | undefined,
  isOnline: boolean,
): readonly ProductVariant[] | undefined {
  if (!isOnline) return found;
  const own = found?.filter((variant) => !variant.trackType && missingFor(variant, true) !== 'network');
  return own?.length ? own : undefined;
}

function hasSerials({ ProductVariantToStockLocations: [row] }: ProductVariant): boolean {
  return row?.VariantToTracks?.some(({ quantity }) => quantity > 0) ?? false;
}
