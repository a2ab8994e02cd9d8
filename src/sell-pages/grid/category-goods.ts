import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import type { CatalogProduct } from '../../offline/catalogue/variants/variant-types';
import { findStockRow, type SellingPoint } from '../../sale/stock/stock-availability';

/** What is known of a category’s products. Places are counted as the back end does, hidden products included. */
export interface CategoryGoods {
  readonly products: readonly CatalogProduct[];
  /** the place to ask for next */
  readonly nextPlace: number;
  /** Places before this one have been looked up at least once. */
  readonly knownPlaces: number;
  readonly status: 'partial' | 'loading' | 'failed' | 'complete';
}

export const nothingYet: CategoryGoods = { products: [], nextPlace: 0, knownPlaces: 0, status: 'partial' };

/** The products at some places of a category. */
export interface GoodsPage {
  readonly products: readonly CatalogProduct[];
  readonly start: number;
  readonly end: number;
  readonly isLast: boolean;
}

/** Fresh records stand where the older ones of the same products stood. */
export function takeOver(goods: CategoryGoods, { products, start, end, isLast }: GoodsPage): CategoryGoods {
  const fresh = new Map(products.map((product) => [product.id, product]));
  const known = goods.products.map((product) => {
    const newer = fresh.get(product.id);
    fresh.delete(product.id);
    return newer ? withPictures(newer, product) : product;
  });
  // Somebody may have asked meanwhile for everything to be looked up again.
  const isNext = goods.nextPlace === start;
  return {
    products: [...known, ...fresh.values()],
    nextPlace: isNext ? end : goods.nextPlace,
    knownPlaces: isLast ? Infinity : Math.max(goods.knownPlaces, end),
    status: isNext && isLast ? 'complete' : 'partial',
  };
}

/** What was shown stays, but is looked up again from the first place on. */
export function outdated(goods: CategoryGoods): CategoryGoods {
  return { ...goods, nextPlace: 0, status: goods.status === 'loading' ? 'loading' : 'partial' };
}

/** Whether a register’s grid offers a product. */
export function isOffered(
  { type, ProductVariants: [first] }: CatalogProduct,
  register: SellingPoint,
): boolean {
  if (!first || !findStockRow(register, first)) return false;
  return (
    type === ProductType.SIMPLE ||
    type === ProductType.COMPOSITE ||
    (type === ProductType.VARIANT && first.type === VariantType.Child)
  );
}

/** The device keeps no pictures. */
function withPictures(newer: CatalogProduct, older: CatalogProduct): CatalogProduct {
  return newer.Files?.length ? newer : { ...newer, Files: older.Files };
}
