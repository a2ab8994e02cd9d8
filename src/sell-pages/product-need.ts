import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../products/variant-types';

/** What the app still needs before it can add a product to the cart: a choice by the cashier, or more data. */
export type ProductNeed =
  | 'nothing'
  | 'extras'
  | 'serials'
  /**
   * The variant is a pack, such as a box of 12 bottles. Before the pack can be added to the cart, the app has to load
   * its contents.
   */
  | 'product'
  /**
   * The variant is a pack, but the device is offline. So the app can't load the data that says what the pack contains.
   */
  | 'network';

export function missingFor(variant: ProductVariant, isOffline: boolean): ProductNeed {
  if (variant.type === VariantType.Package) return isOffline ? 'network' : 'product';
  if (variant.type !== VariantType.Child) return 'nothing';
  if (variant.trackType !== TrackType.SERIAL)
    return variant.VariantExtraLocations?.length ? 'extras' : 'nothing';
  // Every product that gets this far has serial numbers. Ask for them only if the chosen variant has some in stock. If
  // it is sold out, the cart refuses it anyway. Simple products aren't checked here, because the next step checks their
  // stock before it asks for serial numbers.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * Filters the products that a search on the device has found. Offline, keeps all of them. Online, leaves out packs and
 * products with serial numbers or batches, because only the back end has current data about them. If no product
 * remains, returns `undefined`, and the search waits for the back end's answer.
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
