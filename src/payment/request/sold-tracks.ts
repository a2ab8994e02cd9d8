import { TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { PrecisionMath } from '../../core/money/precision-math';
import { findStockRow, type SellingPoint } from '../../products/stock/stock-availability';
import type { ECard, VariantTrack } from '../../products/variant-types';
import type { CartLine } from '../../sale/cart/cart-line';
import { getProductBatches } from '../../sale/edit-line/product-batches';

/** A serial number or batch that is part of a sale. `quantity` is the number of units sold, not the number in stock. */
export type SoldTrack = VariantTrack;

/**
 * Returns the serial numbers or batches that are sold on each cart line. Never assigns the same unit to two lines, even
 * if a product is on several lines, for example as a six-pack and as a single bottle.
 */
export function soldTracks(
  lines: readonly CartLine[],
  register: SellingPoint,
): ReadonlyMap<CartLine, readonly SoldTrack[]> {
  const left = new Map<number, readonly VariantTrack[]>();
  // Assign batches to packs first, so that no unit is sold twice. To fill a pack, the back end uses up one batch after
  // the other, even if another cart line has taken units from them. So the single units must take what the packs leave.
  const packagesFirst = lines.toSorted((a, b) => Number(isPackage(b)) - Number(isPackage(a)));
  return new Map(
    packagesFirst.map((line): readonly [CartLine, readonly SoldTrack[]] => {
      const { variant, quantity } = line;
      const tracks = findStockRow(register, variant)?.VariantToTracks ?? [];
      if (variant.trackType === TrackType.SERIAL)
        return [line, tracks.map((track) => ({ ...track, quantity: 1 }))];
      if (variant.trackType !== TrackType.BATCH) return [line, []];

      const content = isPackage(line) ? variant.VariantToPackages?.[0] : undefined;
      const id = content?.productVariantId ?? variant.id;
      const batches = left.get(id) ?? tracks;
      const taken = takeUnits(batches, PrecisionMath.multiply(quantity, content?.rate || 1));
      left.set(id, withoutUnits(batches, taken));
      return [line, taken];
    }),
  );
}

function isPackage({ variant }: CartLine): boolean {
  return variant.type === VariantType.Package;
}

/**
 * Decides how many units to take from each batch, starting with the oldest. If there isn't enough stock, the rest is
 * taken from the newest batch, even though this batch doesn't have that many units. The quantities have to add up to
 * the number of units sold.
 */
function takeUnits(batches: readonly VariantTrack[], units: number): readonly SoldTrack[] {
  // Skip batches with no units left. Their quantity can even be negative, if more units were sold than were in stock.
  const inStock = batches.filter(({ quantity }) => quantity > 0);
  const taken = getProductBatches(inStock, units);
  const lacking = taken.reduce((open, { quantity }) => PrecisionMath.subtract(open, quantity), units);
  return taken.map((batch, position) =>
    position === taken.length - 1
      ? { ...batch, quantity: PrecisionMath.add(batch.quantity, lacking) }
      : batch,
  );
}

function withoutUnits(batches: readonly VariantTrack[], taken: readonly SoldTrack[]): VariantTrack[] {
  return batches.map((batch) => {
    const sold = taken.find(({ trackNo }) => trackNo === batch.trackNo)?.quantity;
    return { ...batch, quantity: PrecisionMath.subtract(batch.quantity, sold) };
  });
}

/** Returns an unsold gift card code for each unit of the line. */
export function soldCodes({ variant, quantity }: CartLine): readonly ECard[] {
  if (variant.Product?.type !== ProductType.ECARD) return [];
  return (variant.Ecards ?? []).filter(({ isSold }) => !isSold).slice(0, quantity);
}
