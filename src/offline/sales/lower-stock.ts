import type { StockVariantDetail } from '../../calc/pos-core/offline-stock/offline-stock-types';
import { ProductFactory } from '../../calc/service-common/product/product-factory';
import type { VariantStockChange } from '../../calc/service-common/product/variant-stock-change';
import { quantityCalculator } from '../../calc/service-common/quantity-calculator';
import { ProductType } from '../../core/app-enums';
import type { OfflineProductVariant, OfflineStockRow } from '../catalogue/variants/variant-types';
import type { LocalDatabase } from '../database/local-database';

/** Units of a variant, with the serial numbers, batches and codes among them. */
export interface StockChange extends VariantStockChange {
  readonly variantToTracks?: readonly { readonly trackNo: string; readonly quantity: number }[];
  readonly ecards?: readonly { readonly code: string }[];
}

interface SoldGoods extends StockChange {
  readonly variantType?: string;
  readonly variantDetails?: readonly StockVariantDetail[];
}

/** What holds the stock of sold goods: the units in a pack, the parts of a composite. */
export function stockChangesOf(sold: readonly SoldGoods[]): StockChange[] {
  return sold.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct<StockChange>({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

/** Takes sold goods from the stock on this device; belongs into the transaction that stores their sale. */
export async function lowerStock(
  { offlineProductVariants: variants }: LocalDatabase,
  changes: readonly StockChange[],
): Promise<void> {
  const open = Map.groupBy(changes, ({ productVariantId }) => productVariantId);
  await variants
    .where(':id')
    .anyOf([...open.keys()])
    .modify((variant) => {
      for (const change of open.get(variant.id) ?? []) takeFrom(variant, change);
      open.delete(variant.id);
    });
  if (open.size > 0) console.warn(`Sold, but not on this device: the variants ${[...open.keys()].join()}.`);
}

export function takeFrom(variant: OfflineProductVariant, change: StockChange): void {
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

/** A serial number that is sold, or a batch that is used up, can't be chosen any more. */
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
