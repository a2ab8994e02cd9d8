import type { VariantStockChange } from '../../calc/service-common/product/variant-stock-change';
import { quantityCalculator } from '../../calc/service-common/quantity-calculator';
import { ProductType } from '../../core/app-enums';
import type { OfflineProductVariant, OfflineStockRow } from '../../products/variant-types';

/**
 * How much of a variant was sold. `variantToTracks` contains the sold serial numbers and batches, and `ecards` the sold
 * gift cards.
 */
export interface StockChange extends VariantStockChange {
  readonly variantToTracks?: readonly { readonly trackNo: string; readonly quantity: number }[];
  readonly ecards?: readonly { readonly code: string }[];
}

/**
 * Subtracts the sold quantity from the stock figures of a variant. Don't import the class `LocalDatabase` in this file.
 * A web worker also uses this function, and that class doesn't work in a worker.
 */
export function subtractFromStock(variant: OfflineProductVariant, change: StockChange): void {
  if (!variant.manageStockLevel) return;
  const isDigital =
    variant.product.type === ProductType.ECARD || variant.product.type === ProductType.EPRODUCT;
  const codes = new Set(change.ecards?.map(({ code }) => code));
  variant.ecards = variant.ecards?.filter(({ code }) => !codes.has(code));
  variant.productVariantToStockLocations = variant.productVariantToStockLocations.map((row) => {
    if (row.stockLocationId !== change.stockLocationId) return row;
    const quantity = isDigital
      ? row.quantity
      : quantityCalculator.subtract(row.quantity, change.quantityChanged);
    return { ...row, quantity, variantToTracks: tracksLeft(row, change) };
  });
}

/** Returns the serial numbers and batches that are still in stock after the sale. */
function tracksLeft(
  { variantToTracks }: OfflineStockRow,
  { variantToTracks: sold = [] }: StockChange,
): OfflineStockRow['variantToTracks'] {
  return variantToTracks
    ?.map((track) => {
      const taken = sold.find(({ trackNo }) => trackNo === track.trackNo)?.quantity ?? 0;
      return { ...track, quantity: quantityCalculator.subtract(track.quantity, taken) };
    })
    .filter(({ quantity }) => quantity > 0);
}
