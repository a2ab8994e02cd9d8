import { VariantType } from '../../core/app-constants';
import type { ProductVariant, RelatedVariant, StockRow, VariantPromotion } from '../variant-types';

/** The ID of a location. IDs that come from a route or from the local storage are strings. */
type LocationId = number | string;

interface WithVariants {
  readonly ProductVariants: readonly ProductVariant[];
}

/**
 * Returns the stock of the variant at `variantIndex`, or of the first variant if no index is given. Returns `null` if
 * the index points to a pack.
 */
export function findVariantStockLocation(
  { ProductVariants: variants }: WithVariants,
  locationId: LocationId,
  variantIndex = -1,
): StockRow | null {
  const variant = variants[Math.max(0, variantIndex)];
  if (!variant || (variantIndex >= 0 && variant.type === VariantType.Package)) return null;
  return rowAt(variant, locationId);
}

/**
 * Returns the first running promotion of the older kind that applies at the location. The promotions of the product's
 * first variant apply to the whole product.
 */
export function findActivePromotion(
  { ProductVariants: variants }: WithVariants,
  locationId: LocationId,
): VariantPromotion | null {
  const promotions = variants[0]?.promotions ?? [];
  return (
    promotions.find(
      (promotion) =>
        isRunning(promotion) &&
        (promotion.isAllLocations ||
          promotion.PromotionStockLocations?.some(
            ({ stockLocationId }) => String(stockLocationId) === String(locationId),
          )),
    ) ?? null
  );
}

/**
 * Tells whether a promotion is running now. The back end also lists promotions that have ended or haven't started yet.
 */
function isRunning({ startDate, endDate }: Partial<VariantPromotion>): boolean {
  const now = Date.now();
  return !(startDate && Date.parse(startDate) > now) && !(endDate && Date.parse(endDate) <= now);
}

/**
 * Returns the stock for a cart line. A pack on the line has its own stock; all other variants are looked up in the
 * product.
 * @deprecated The app itself doesn't use this, but other code may.
 */
export function findLineStockLocation(
  product: WithVariants,
  line: { readonly variant: RelatedVariant } | null | undefined,
  locationId: LocationId,
  variantIndex?: number,
): StockRow | null {
  return line?.variant.type === VariantType.Package
    ? rowAt(line.variant, locationId)
    : findVariantStockLocation(product, locationId, variantIndex);
}

function rowAt(
  { ProductVariantToStockLocations: rows }: RelatedVariant,
  locationId: LocationId,
): StockRow | null {
  return rows.find(({ stockLocationId }) => String(stockLocationId) === String(locationId)) ?? null;
}
