import { TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { PrecisionMath } from '../../core/money/precision-math';
import { findStockRow, type SellingPoint } from '../../products/stock/stock-availability';
import type { ECard, VariantTrack } from '../../products/variant-types';
import type { CartLine } from '../../sale/cart/cart-line';
import { getProductBatches } from '../../sale/edit-line/product-batches';

/**
 * A serial number or a batch of products that are being sold. Here, `quantity` is the number of units that are sold,
 * not the number of units in stock.
 */
export type SoldTrack = VariantTrack;

/**
 * Returns the serial numbers or batches that each line sells. If several lines sell the same product, no unit of a
 * batch is sold twice: each line only gets units that the previous lines don't need. This also applies if one line
 * sells packages and another one sells single units.
 */
export function soldTracks(
  lines: readonly CartLine[],
  register: SellingPoint,
): ReadonlyMap<CartLine, readonly SoldTrack[]> {
  const left = new Map<number, readonly VariantTrack[]>();
  // The back end chooses the units of a package itself, and ignores what the other lines take. So assign batches to
  // packages first, and give the single units what is left.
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
 * Takes units from the batches, the oldest batch first. If the batches have too few units in stock, the missing units
 * are added to the last batch, because the quantities have to add up to the number of sold units.
 */
function takeUnits(batches: readonly VariantTrack[], units: number): readonly SoldTrack[] {
  // The quantity of a batch is negative if more units were sold than were in stock.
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
