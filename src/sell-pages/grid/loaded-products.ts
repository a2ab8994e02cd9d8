import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { updateInPlace } from '../../offline/catalogue/update-in-place';
import { findStockRow, type SellingPoint } from '../../products/stock/stock-availability';
import type { CatalogProduct } from '../../products/variant-types';

/**
 * The products of a category that have been loaded so far. Each product has a position in the back end's list of
 * products for this category. This list also contains products that the sell page doesn't show, so a position isn't an
 * index in `products`.
 */
export interface LoadedProducts {
  readonly products: readonly CatalogProduct[];
  /**
   * The position in the back end's product list at which the next request starts. Goes back to 0 when the loaded
   * products are outdated, for example because a sale has reduced the stock.
   */
  readonly nextPlace: number;
  /**
   * The first position whose product has never been loaded. From this position on, the page shows placeholders. The
   * number never decreases: products that have to be loaded again stay visible until their new data arrives.
   */
  readonly knownPlaces: number;
  /**
   * How far the app has got with loading the products. "partial" means that some products still have to be loaded, and
   * "loading" that a request for them is running. "outdated" also means that a request is running, but the products
   * have changed since it was sent, for example because of a sale. The app then loads all products again from the
   * start.
   */
  readonly status: 'partial' | 'loading' | 'outdated' | 'failed' | 'complete';
  /**
   * The app loads the back end's list of products in parts. `ids` contains the IDs of the products that the back end
   * has sent so far. `end` is the position in the list at which the next part begins. When the back end has sent the
   * whole list, products whose ID isn't in `ids` are removed from `products`.
   */
  readonly listed: { readonly ids: ReadonlySet<number>; readonly end: number };
}

export const noProducts: LoadedProducts = {
  products: [],
  nextPlace: 0,
  knownPlaces: 0,
  status: 'partial',
  listed: { ids: new Set(), end: 0 },
};

/** The products of a category at the positions from `start` up to, but not including, `end`. */
export interface ProductPage {
  readonly products: readonly CatalogProduct[];
  readonly start: number;
  readonly end: number;
  readonly isLast: boolean;
  /** Whether these products were read from the device's storage. Otherwise, the back end has sent them. */
  readonly isStored?: boolean;
}

/**
 * Adds the products from the first answer to a request. If the back end is slow, the first answer comes from the
 * device's storage. The back end's answer then follows later and is passed to `updateProducts`.
 */
export function addFirstAnswer(loaded: LoadedProducts, page: ProductPage): LoadedProducts {
  const updated = updateProducts(loaded, page);
  // Leave `nextPlace` at 0 and set the status to "partial", so that all products are loaded again from the start. This
  // page was requested before the products became outdated, so it may be outdated too.
  if (loaded.status === 'outdated') return { ...updated, status: 'partial' };
  return { ...updated, nextPlace: page.end, status: page.isLast ? 'complete' : 'partial' };
}

/**
 * Adds the products of a page, or updates them if they are already loaded. When the back end has sent its whole list,
 * products that aren't in the list are removed.
 */
export function updateProducts(loaded: LoadedProducts, page: ProductPage): LoadedProducts {
  const known = new Map(loaded.products.map((product) => [product.id, product]));
  const fresh = page.products.map((product) => withPictures(product, known.get(product.id)));
  const products = updateInPlace(loaded.products, fresh);
  const listed = extendListed(loaded.listed, page);
  const isListed = page.isLast && listed !== loaded.listed;
  return {
    ...loaded,
    products: isListed ? products.filter(({ id }) => listed.ids.has(id)) : products,
    knownPlaces: page.isLast ? Infinity : Math.max(loaded.knownPlaces, page.end),
    listed,
  };
}

function extendListed(
  listed: LoadedProducts['listed'],
  { products, start, end, isStored }: ProductPage,
): LoadedProducts['listed'] {
  const { ids, end: listedEnd } = start === 0 ? noProducts.listed : listed;
  if (isStored || start !== listedEnd) return listed;
  return { ids: new Set([...ids, ...products.map(({ id }) => id)]), end };
}

/** Makes all products load again, starting at position 0. The old products stay visible until the new ones arrive. */
export function markOutdated(loaded: LoadedProducts): LoadedProducts {
  return { ...loaded, nextPlace: 0, status: isLoading(loaded) ? 'outdated' : 'partial' };
}

export function isLoading({ status }: LoadedProducts): boolean {
  return status === 'loading' || status === 'outdated';
}

/**
 * Whether the sell page with tiles shows this product. The page leaves out digital products, such as gift cards, and
 * products that the register's location doesn't sell.
 */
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

/**
 * Keeps the known pictures of a product if its newer data has none. This happens when the newer data comes from the
 * device's database, because the app doesn't read pictures from there.
 */
function withPictures(newer: CatalogProduct, older: CatalogProduct | undefined): CatalogProduct {
  return newer.Files?.length || !older ? newer : { ...newer, Files: older.Files };
}
