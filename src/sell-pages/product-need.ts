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
  // This product has serial numbers, so a dialog opens in which the cashier chooses one. The only exception is a
  // variant, such as "Red", that has no serial number in stock. It needs no dialog, because the cart refuses it as sold
  // out.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * Returns those products found on the device that the app can offer without waiting for the back end. Without a
 * network, these are all products. With a network, packs and products with serial numbers or batches are left out,
 * because the app needs current data about them. If this leaves no product, returns `undefined`.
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
