import { VariantType } from '../../core/app-constants';
import type { ProductVariant, RelatedVariant, StockRow, VariantPromotion } from '../variant-types';

/** From a route or the local store an id comes as text. */
type LocationId = number | string;

interface WithVariants {
  readonly ProductVariants: readonly ProductVariant[];
}

/** The stock of the variant at `variantIndex`, which may not be a package, or else of the first one. */
export function findVariantStockLocation(
  { ProductVariants: variants }: WithVariants,
  locationId: LocationId,
  variantIndex = -1,
): StockRow | null {
  const variant = variants[Math.max(0, variantIndex)];
  if (!variant || (variantIndex >= 0 && variant.type === VariantType.Package)) return null;
  return rowAt(variant, locationId);
}

/** The older kind of promotion. The first variant's list holds for the whole product. */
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

/** The back end lists promotions that are over, or that begin tomorrow, as well. */
function isRunning({ startDate, endDate }: Partial<VariantPromotion>): boolean {
  const now = Date.now();
  return !(startDate && Date.parse(startDate) > now) && !(endDate && Date.parse(endDate) <= now);
}

/** A pack that was chosen before brings its own stock; everything else is looked up in the product. */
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
