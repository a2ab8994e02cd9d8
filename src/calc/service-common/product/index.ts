export { ChildProduct } from './child-product';
export { CompositeProduct } from './composite-product';
export { PackageProduct } from './package-product';
export { ProductFactory } from './product-factory';

export type * as Enum from './product-types';
export type * as Interface from './variant-stock-change';
export type * as Types from './product-types';
