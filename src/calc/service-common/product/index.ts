/** The product model, which the library's entry gathers as `Product`. */

export { ChildProduct } from './child-product';
export { CompositeProduct } from './composite-product';
export { PackageProduct } from './package-product';
export { ProductFactory } from './product-factory';

// Types only: at run time these groups don't exist.
export type * as Enum from './product-types';
export type * as Interface from './variant-stock-change';
export type * as Types from './product-types';
