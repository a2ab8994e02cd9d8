import type { StockVariantDetail } from '../../calc/pos-core/offline-stock/offline-stock-types';
import { ProductFactory } from '../../calc/service-common/product/product-factory';
import type { LocalDatabase } from '../database/local-database';
import { type StockChange, subtractFromStock } from './subtract-from-stock';

interface SoldProduct extends StockChange {
  readonly variantType?: string;
  readonly variantDetails?: readonly StockVariantDetail[];
}

/**
 * Returns by how much a sale lowers the stock of each variant. Packs and composite products have no stock of their own,
 * so the result contains the products inside them instead.
 */
export function stockChangesOf(sold: readonly SoldProduct[]): StockChange[] {
  return sold.flatMap((variant) =>
    ProductFactory.getProduct(variant.variantType).getVariantQuantityAndCostOfProduct<StockChange>({
      variant,
      variantDetails: variant.variantDetails,
    }),
  );
}

/**
 * Subtracts sold products from the stock figures that this device has stored. Call this in the same transaction that
 * stores the sale. Otherwise, a crash between two transactions could leave the stock figures wrong.
 */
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
  // Only warn if the device has stored any products at all. Otherwise, the first sync is still running and will load
  // the current stock anyway.
  if (open.size > 0 && (await variants.count()) > 0)
    console.warn(`The device has no stock data for these sold variants: ${[...open.keys()].join()}.`);
}
