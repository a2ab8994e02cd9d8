import type { StockVariantDetail } from '../../calc/pos-core/offline-stock/offline-stock-types';
import { ProductFactory } from '../../calc/service-common/product/product-factory';
import type { LocalDatabase } from '../database/local-database';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

interface SoldProduct extends StockChange {
  readonly variantType?: string;
  readonly variantDetails?: readonly StockVariantDetail[];
}

/**
 * Returns the changes in stock for sold products. Packs and composites have no stock of their own, so the changes are
 * those of their contents.
 */
export function stockChangesOf(sold: readonly SoldProduct[]): StockChange[] {
  return sold.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct<StockChange>({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

/** Subtracts sold products from the stock on this device. Call this in the transaction that stores the sale. */
export async function lowerStock(
  { offlineProductVariants: variants }: LocalDatabase,
  changes: readonly StockChange[],
): Promise<void> {
  const open = Map.groupBy(changes, ({ productVariantId }) => productVariantId);
  await variants
    .where(':id')
    .anyOf([...open.keys()])
    .modify((variant) => {
      for (const change of open.get(variant.id) ?? []) subtractFromStock(variant, change);
      open.delete(variant.id);
    });
  // Before the first sync has ended, the device has no goods at all.
  if (open.size > 0 && (await variants.count()) > 0)
    console.warn(`Sold, but not on this device: the variants ${[...open.keys()].join()}.`);
}
