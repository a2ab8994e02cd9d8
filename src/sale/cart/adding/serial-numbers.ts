import { TrackType } from '../../../core/app-constants';
import { findStockRow, type SellingPoint } from '../../../products/stock/stock-availability';
import type { ProductVariant, VariantTrack } from '../../../products/variant-types';
import type { CartLine } from '../cart-line';

/**
 * Returns the serial numbers in the variant's stock data for the register's location. For a variant from the catalogue,
 * these are the serial numbers in stock. For a variant in the cart, these are the serial numbers that are being sold.
 */
export function serialsOf(variant: ProductVariant, register: SellingPoint): readonly VariantTrack[] {
  return variant.trackType === TrackType.SERIAL
    ? (findStockRow(register, variant)?.VariantToTracks ?? [])
    : [];
}

/**
 * Returns the serial numbers of a product that are already in the cart. This includes the serial numbers of units that
 * are sold in packs.
 */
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
