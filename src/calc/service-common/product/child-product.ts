import type { ProductChange, ProductModel, VariantStockChange } from './variant-stock-change';

/** An ordinary product with its own stock. It is called a child because packs and composite products can contain it. */
export class ChildProduct implements ProductModel {
  getVariantQuantityAndCostOfProduct<T extends VariantStockChange>({ variant }: ProductChange<T>): T[] {
    return [variant];
  }
}
