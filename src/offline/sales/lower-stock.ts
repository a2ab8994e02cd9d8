import type { StockVariantDetail } from '../../calc/pos-core/offline-stock/offline-stock-types';
import { ProductFactory } from '../../calc/service-common/product/product-factory';
import type { LocalDatabase } from '../database/local-database';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

interface SoldProduct extends StockChange {
  readonly variantType?: string;
  readonly variantDetails?: readonly StockVariantDetail[];
}

/**
 * Returns the changes in stock that the sold products cause. Packs and composite products have no stock of their own,
 * so the result contains the changes for the products in them.
 */
export function stockChangesOf(sold: readonly SoldProduct[]): StockChange[] {
  return sold.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct<StockChange>({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

/** Subtracts sold products from the stock on this device. Call this in the same transaction that stores the sale. */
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
  // Don't warn if there are no products on the device at all. In this case, the first sync hasn't ended yet.
  if (open.size > 0 && (await variants.count()) > 0)
    console.warn(`The device has no stock data for these sold variants: ${[...open.keys()].join()}.`);
}
