/*
 * Maps a variant type to a new object that works out its stock changes. A missing or unknown type
 * throws an error instead of falling back to `ChildProduct`.
 */
import { ChildProduct } from './child-product';
import { CompositeProduct } from './composite-product';
import { PackageProduct } from './package-product';
import type { ProductModel } from './variant-stock-change';

export class ProductFactory {
  static getProduct(type: string | undefined): ProductModel {
    switch (type) {
      case 'child':
        return new ChildProduct();
      case 'composite':
        return new CompositeProduct();
      case 'package':
        return new PackageProduct();
      default:
        throw new Error('Product Type does not exist');
    }
  }
}
