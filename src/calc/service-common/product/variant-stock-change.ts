import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';

export interface VariantStockChange {
  readonly productVariantId: number;
  readonly stockLocationId: number;
  readonly quantityChanged: number;
  readonly newCost?: number;
}

export interface ProductChange<T extends VariantStockChange> {
  readonly variant: T;
  /** The content of one unit, if the variant is a pack or a composite product. */
  readonly variantDetails?: readonly StockVariantDetail[];
}

/**
 * Finds the variants whose stock changes when a product is sold. Packs and composite products have no stock of their
 * own. For these products, the result contains the variants that they are made of.
 */
export interface ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>(change: ProductChange<T>): T[];
}
