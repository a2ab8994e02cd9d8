import { TrackType, VariantType } from '../core/app-constants';
import { ProductType } from '../core/app-enums';
import type { ProductVariant } from '../products/variant-types';

/** What the app still needs before it can add a product to the cart: a choice by the cashier, or more data. */
export type ProductNeed =
  | 'nothing'
  | 'extras'
  | 'serials'
  /** A pack needs the full record of its product, which says what the pack contains. */
  | 'product'
  /** A pack needs the full record of its product, but there is no network to load it. */
  | 'network';

export function missingFor(variant: ProductVariant, isOffline: boolean): ProductNeed {
  if (variant.type === VariantType.Package) return isOffline ? 'network' : 'product';
  if (variant.type !== VariantType.Child) return 'nothing';
  if (variant.trackType !== TrackType.SERIAL)
    return variant.VariantExtraLocations?.length ? 'extras' : 'nothing';
  // For a variant of a product with variants, the dialog for serial numbers only opens if one of them is in stock.
  // Otherwise, the cart refuses the variant as sold out.
  return variant.Product?.type === ProductType.SIMPLE || hasSerials(variant) ? 'serials' : 'nothing';
}

/**
 * Returns those products found on the device that can be shown before the back end answers. Without a network, these
 * are all of them. With a network, these are only the products that the app can sell without more data from the back
 * end. If there are none, returns `undefined`, so that the app waits for the back end.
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
