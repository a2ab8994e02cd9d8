import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { renewAll } from '../../offline/catalogue/renew-all';
import type { CatalogProduct } from '../../products/variant-types';
import { findStockRow, type SellingPoint } from '../../products/stock/stock-availability';

/** What is known of a category’s products. Places are counted as the back end does, hidden products included. */
export interface CategoryGoods {
  readonly products: readonly CatalogProduct[];
  /** the place to ask for next */
  readonly nextPlace: number;
  /** Places before this one have been looked up at least once. */
  readonly knownPlaces: number;
  readonly status: 'partial' | 'loading' | 'failed' | 'complete';
  /** What the back end has listed without a gap, from the first place to the one before `end`. */
  readonly listed: { readonly ids: ReadonlySet<number>; readonly end: number };
}

export const nothingYet: CategoryGoods = {
  products: [],
  nextPlace: 0,
  knownPlaces: 0,
  status: 'partial',
  listed: { ids: new Set(), end: 0 },
};

/** The products at some places of a category. */
export interface GoodsPage {
  readonly products: readonly CatalogProduct[];
  readonly start: number;
  readonly end: number;
  readonly isLast: boolean;
  /** The device answered, not the back end. */
  readonly isStored?: boolean;
}

/** The first answer for the places that were asked for. */
export function takeOver(goods: CategoryGoods, page: GoodsPage): CategoryGoods {
  // Somebody may have asked meanwhile for everything to be looked up again.
  const isNext = goods.nextPlace === page.start;
  return {
    ...renew(goods, page),
    nextPlace: isNext ? page.end : goods.nextPlace,
    status: isNext && page.isLast ? 'complete' : 'partial',
  };
}

/** What the back end doesn't list any more goes once it has listed everything. */
export function renew(goods: CategoryGoods, page: GoodsPage): CategoryGoods {
  const known = new Map(goods.products.map((product) => [product.id, product]));
  const fresh = page.products.map((product) => withPictures(product, known.get(product.id)));
  const products = renewAll(goods.products, fresh);
  const listed = goOn(goods.listed, page);
  const isListed = page.isLast && listed !== goods.listed;
  return {
    ...goods,
    products: isListed ? products.filter(({ id }) => listed.ids.has(id)) : products,
    knownPlaces: page.isLast ? Infinity : Math.max(goods.knownPlaces, page.end),
    listed,
  };
}

function goOn(
  listed: CategoryGoods['listed'],
  { products, start, end, isStored }: GoodsPage,
): CategoryGoods['listed'] {
  const { ids, end: listedEnd } = start === 0 ? nothingYet.listed : listed;
  if (isStored || start !== listedEnd) return listed;
  return { ids: new Set([...ids, ...products.map(({ id }) => id)]), end };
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
function withPictures(newer: CatalogProduct, older: CatalogProduct | undefined): CatalogProduct {
  return newer.Files?.length || !older ? newer : { ...newer, Files: older.Files };
}
