import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../products/variant-types';

/** What the app still needs before it can add a product to the cart: a choice by the cashier, or more data. */
export type ProductNeed =
  | 'nothing'
  | 'extras'
  | 'serials'
  /** The variant is a pack, and the app needs the full record of its product, which says what the pack contains. */
  | 'product'
  /** The variant is a pack, and the app needs the full record of its product, but has no network to load it. */
  | 'network';

export function missingFor(variant: ProductVariant, isOffline: boolean): ProductNeed {
  if (variant.type === VariantType.Package) return isOffline ? 'network' : 'product';
  if (variant.type !== VariantType.Child) return 'nothing';
  if (variant.trackType !== TrackType.SERIAL)
    return variant.VariantExtraLocations?.length ? 'extras' : 'nothing';
  // This product is sold by serial number. A variant such as "Red" needs no dialog if none of its serial numbers is in
  // stock, because the cart then refuses it as sold out. A product without variants always needs the dialog.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * Returns those products found on the device that the app can sell. Without a network, these are all of them. With a
 * network, these are only the products that need no more data from the back end, or `undefined` if there are none.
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
