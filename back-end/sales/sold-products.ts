import type { ProductVariant } from '../../src/calc/service-common/product/product-variant';
import type { Variant } from '../catalogue/catalogue-types';
import { variantRecord, viewAsSold, type View } from '../catalogue/records';
import type { Merchant } from '../state';

/**
 * Finds the products of a sale by their SKUs, and adds the contents of packs and sets as `children`. Products that the
 * location doesn't sell are left out.
 */
export function soldProducts(
  merchant: Merchant,
  skus: readonly string[],
  locationId: number,
): ProductVariant[] {
  const { catalogue } = merchant;
  const view = viewAsSold(merchant, { onlyLocationId: locationId });
  return [...new Set(skus)]
    .flatMap((sku) => catalogue.withSku(sku))
    .flatMap((id) => catalogue.variant(id) ?? [])
    .filter(({ stock }) => stock.some((row) => row.locationId === locationId))
    .map((variant) => ({ ...productRecord(view, variant), children: contentOf(view, variant) }));
}

function contentOf(view: View, variant: Variant): ProductVariant[] {
  const { catalogue } = view.merchant;
  const { pack } = variant;
  if (pack) {
    const unit = catalogue.variant(pack.unitId);
    const link = { rate: pack.rate, packageVariantId: variant.id, parentSku: variant.sku };
    const inside = { packSku: variant.sku, packId: variant.id, VariantToPackages: [link] };
    return unit ? [{ ...productRecord(view, unit), ...inside }] : [];
  }
  return (catalogue.product(variant.productId)?.parts ?? []).flatMap(({ variantId, rate }) => {
    const part = catalogue.variant(variantId);
    return part ? { ...productRecord(view, part), VariantToComposites: [{ rate }] } : [];
  });
}

/**
 * Returns the data of a product. Gift card codes and serial numbers are only included if they haven't been sold yet.
 */
function productRecord(view: View, variant: Variant) {
  const record = variantRecord(view, variant);
  const isHere = ({ quantity }: { quantity: number }) => variant.trackType !== 'serial' || quantity > 0;
  return {
    ...record,
    Ecards: record.Ecards.filter(({ isSold }) => !isSold),
    ProductVariantToStockLocations: record.ProductVariantToStockLocations.map((row) => ({
      ...row,
      VariantToTracks: row.VariantToTracks.filter(isHere),
    })),
  };
}
