import { TrackType } from '../../../core/app-constants';
import type { ProductVariant, VariantTrack } from '../../../products/variant-types';
import { findStockRow, type SellingPoint } from '../../../products/stock/stock-availability';
import type { CartLine } from '../cart-line';

/** The serial numbers that were chosen of a variant; empty for everything else. */
export function serialsOf(variant: ProductVariant, register: SellingPoint): readonly VariantTrack[] {
  return variant.trackType === TrackType.SERIAL
    ? (findStockRow(register, variant)?.VariantToTracks ?? [])
    : [];
}

/** Serial numbers of a product that the cart holds already, packs included. */
export function serialsInCart(
  lines: readonly CartLine[],
  productId: number,
  register: SellingPoint,
): ReadonlySet<string> {
  return new Set(
    lines
      .filter(({ variant }) => variant.productId === productId)
      .flatMap(({ variant }) => serialsOf(variant, register).map(({ trackNo }) => trackNo)),
  );
}

export function withSerials(
  variant: ProductVariant,
  serials: readonly VariantTrack[],
  register: SellingPoint,
): ProductVariant {
  const sold = findStockRow(register, variant);
  return {
    ...variant,
    ProductVariantToStockLocations: variant.ProductVariantToStockLocations.map((row) =>
      row === sold ? { ...row, VariantToTracks: serials } : row,
    ),
  };
}
