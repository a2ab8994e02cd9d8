import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';

/**
 * A change of a variant's stock. For a package or a composite product, this change is replaced by one change for each
 * product inside. All other fields stay the same.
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
