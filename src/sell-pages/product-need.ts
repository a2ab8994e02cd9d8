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
  // A product without variants always gets the dialog for serial numbers. A variant such as "Red" only gets it if one
  // of its serial numbers is in stock. Otherwise, no dialog is needed, because the cart refuses the variant as sold
  // out.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * While the app waits for the back end, it can already show products that are stored on the device. Returns those of
 * them that the app can sell without more data from the back end, or `undefined` if there are none. Without a network,
 * returns all of them.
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
