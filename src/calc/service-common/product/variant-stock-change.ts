import type { StockVariantDetail } from '../../pos-core/offline-stock/offline-stock-types';

/**
 * A change of a variant's stock. If the variant is a package or a composite product, its change is converted into one
 * change for each product inside. These changes keep all other fields of the original change.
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
