import type { ProductChange, ProductModel, VariantStockChange } from './variant-stock-change';

/** An ordinary product. It has its own stock, unlike a pack or a composite product. */
export class ChildProduct implements ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>({ variant }: ProductChange<T>): T[] {
    return [variant];
  }
}
