import { VariantType } from '../../core/app-constants';
import type { ProductVariant, RelatedVariant, StockRow, VariantPromotion } from '../variant-types';

/** The ID of a location. It is a string if it comes from the URL or from the local storage. */
type LocationId = number | string;

interface WithVariants {
  readonly ProductVariants: readonly ProductVariant[];
}

/**
 * Returns the quantity, the prices and the tax of a variant at the location, or `null` if the location doesn't sell
 * this variant. `variantIndex` is the variant's position in the product. The default is the first variant. If
 * `variantIndex` is the position of a pack, such as a pack of 6 bottles, the result is also `null`, because the caller
 * takes the values of a pack from the cart line.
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
 * Returns the first promotion that is running now and applies at the location. Only looks at the promotions of the
 * first variant, because each promotion applies to the whole product.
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
 * Returns whether a promotion is running now. This has to be checked, because the back end also sends promotions that
 * have ended or haven't started yet.
 */
function isRunning({ startDate, endDate }: Partial<VariantPromotion>): boolean {
  const now = Date.now();
  return !(startDate && Date.parse(startDate) > now) && !(endDate && Date.parse(endDate) <= now);
}

/**
 * Returns the quantity, the prices and the tax for a cart line at the location. If the line contains a pack, such as a
 * pack of 6 bottles, these are the values of the pack. Otherwise, these are the values of the product's variant at the
 * position `variantIndex`.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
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
