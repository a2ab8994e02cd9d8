import type { ProductChange, ProductModel, VariantStockChange } from './variant-stock-change';

/** A product with its own stock. */
export class ChildProduct implements ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>({ variant }: ProductChange<T>): T[] {
    return [variant];
  }
}
