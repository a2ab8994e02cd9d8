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
 * Chooses from the products that were found on the device. While the app is waiting for the back end, it can already
 * show those that it can sell without more data. Returns `undefined` if there are none. Without a network, the app
 * shows all products that were found.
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
