import { VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { updateInPlace } from '../../offline/catalogue/update-in-place';
import { findStockRow, type SellingPoint } from '../../products/stock/stock-availability';
import type { CatalogProduct } from '../../products/variant-types';

/**
 * The products of a category that have been loaded so far. Positions are counted as in the back end, so they include
 * products that the sell page doesn't show.
 */
export interface LoadedProducts {
  readonly products: readonly CatalogProduct[];
  /** The position at which the next request starts. */
  readonly nextPlace: number;
  /** All positions before this one have been loaded at least once. */
  readonly knownPlaces: number;
  readonly status: 'partial' | 'loading' | 'failed' | 'complete';
  /** The IDs of the products that the back end has sent without a gap, from the first position up to `end`. */
  readonly listed: { readonly ids: ReadonlySet<number>; readonly end: number };
}

export const noProducts: LoadedProducts = {
  products: [],
  nextPlace: 0,
  knownPlaces: 0,
  status: 'partial',
  listed: { ids: new Set(), end: 0 },
};

/** The answer to a request for some positions of a category. */
export interface ProductPage {
  readonly products: readonly CatalogProduct[];
  readonly start: number;
  readonly end: number;
  readonly isLast: boolean;
  /** Whether the device has answered instead of the back end. */
  readonly isStored?: boolean;
}

/** Adds the first answer to a request. Later answers to the same request go to `updateProducts`. */
export function addFirstAnswer(loaded: LoadedProducts, page: ProductPage): LoadedProducts {
  // If `markOutdated` was called in the meantime, everything has to be loaded again from the first position, so don't
  // go on from this answer.
  const isNext = loaded.nextPlace === page.start;
  return {
    ...updateProducts(loaded, page),
    nextPlace: isNext ? page.end : loaded.nextPlace,
    status: isNext && page.isLast ? 'complete' : 'partial',
  };
}

/**
 * Updates the products with an answer. Once the back end has sent the whole list, products that are missing from it are
 * removed.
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

/** Makes all products load again from the first position. Until then, the old ones stay visible. */
export function markOutdated(loaded: LoadedProducts): LoadedProducts {
  return { ...loaded, nextPlace: 0, status: loaded.status === 'loading' ? 'loading' : 'partial' };
}

/** Whether the sell page with tiles can sell this product on the register. */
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

/** Keeps the known pictures of a product if the newer data has none, because the device doesn't store pictures. */
function withPictures(newer: CatalogProduct, older: CatalogProduct | undefined): CatalogProduct {
  return newer.Files?.length || !older ? newer : { ...newer, Files: older.Files };
}
