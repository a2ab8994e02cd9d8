import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';

/**
 * A change of a variant's stock. Packages and composite products have no stock of their own, so their change is
 * replaced by one change for each variant inside.
 */
export interface VariantStockChange {
  readonly productVariantId: number;
  readonly stockLocationId: number;
  readonly quantityChanged: number;
  readonly newCost?: number;
}

export interface ProductChange<T extends VariantStockChange> {
  readonly variant: T;
  /** The content of one unit, if the variant is a package or a composite product. */
  readonly variantDetails?: readonly StockVariantDetail[];
}

/** Converts the stock change of a sold variant into changes of the variants that really have stock. */
export interface ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>(change: ProductChange<T>): T[];
}
