import { TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { PrecisionMath } from '../../core/money/precision-math';
import type { ECard, RelatedVariant, VariantTrack } from '../../offline/catalogue/variant-types';
import type { CartLine } from '../../sale/cart/cart-line';
import { findStockRow, type SellingPoint } from '../../sale/stock-availability';

/** A serial number or a batch, with the units that the line takes of it. */
export type SoldTrack = VariantTrack;

/** The serial numbers that were chosen for a line, or the batches that its units come from. */
export function soldTracks({ variant, quantity }: CartLine, register: SellingPoint): readonly SoldTrack[] {
  const tracks = findStockRow(register, variant)?.VariantToTracks ?? [];
  switch (variant.trackType) {
    case TrackType.SERIAL:
      return tracks.map((track) => ({ ...track, quantity: 1 }));
    case TrackType.BATCH:
      return getProductBatches(tracks, unitsOf(variant, quantity));
    default:
      return [];
  }
}

/** Takes units from the oldest batches first; the last one gives what the others lack, in stock or not. */
export function getProductBatches(tracks: readonly VariantTrack[], quantity: number): readonly SoldTrack[] {
  const inStock = tracks
    .filter((track) => track.quantity > 0)
    .sort((a, b) => (a.issueDate ?? '').localeCompare(b.issueDate ?? ''));
  let open = quantity;
  return inStock.flatMap((track, position) => {
    const isLast = position === inStock.length - 1;
    const taken = isLast ? open : Math.min(open, track.quantity);
    open = PrecisionMath.subtract(open, taken);
    return taken > 0 ? { ...track, quantity: taken } : [];
  });
}

/** One unsold code for each unit. */
export function soldCodes({ variant, quantity }: CartLine): readonly ECard[] {
  if (variant.Product?.type !== ProductType.ECARD) return [];
  return (variant.Ecards ?? []).filter(({ isSold }) => !isSold).slice(0, quantity);
}

/** The batches of a pack hold units. */
function unitsOf({ type, VariantToPackages }: RelatedVariant, quantity: number): number {
  const rate = type === VariantType.Package ? VariantToPackages?.[0]?.rate : 1;
  return PrecisionMath.multiply(quantity, rate || 1);
}
