import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';

/** A change of stock; what else the record says goes along to every change that follows from it. */
export interface VariantStockChange {
  readonly productVariantId: number;
  readonly stockLocationId: number;
  readonly quantityChanged: number;
  readonly newCost?: number;
}

export interface ProductChange<T extends VariantStockChange> {
  readonly variant: T;
  /** What one unit of a package or composite holds. */
  readonly variantDetails?: readonly StockVariantDetail[];
}

/** Turns the change of a product into changes of the variants that hold its stock. */
export interface ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>(change: ProductChange<T>): T[];
}
