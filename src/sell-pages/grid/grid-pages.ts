import type { CatalogProduct } from '../../products/variant-types';
import type { LayoutCategory } from '../../registers/register-types';
import type { CategoryGoods } from './category-goods';

/** What a place of the grid holds. */
export type GridCell =
  | { readonly key: string; readonly kind: 'category'; readonly category: LayoutCategory }
  | { readonly key: string; readonly kind: 'product'; readonly product: CatalogProduct }
  /** a product on its way, or those that couldn't be had */
  | { readonly key: string; readonly kind: 'coming' | 'failed' };

export type GridPage = readonly GridCell[];

export interface PageRoom {
  /** cells of a page */
  readonly itemsPerPage: number;
  /** Its pages hold their own buttons for going on and back. */
  readonly isTablet: boolean;
  /** in a sub-category, out of which a button leads */
  readonly isInside: boolean;
}

const [SMALL_SCREENS, LARGE_SCREENS] = [
  [
    { below: 720, items: 6 },
    { below: 820, items: 8 },
    { below: 920, items: 10 },
    { below: Infinity, items: 12 },
  ],
  [
    { below: 490, items: 4 },
    { below: 760, items: 12 },
    { below: 1000, items: 16 },
    { below: 1120, items: 20 },
    { below: Infinity, items: 24 },
  ],
];

/** How many cells a page has in a window of this size. */
export function getItemperpage(width: number, height: number): number {
  const steps = isNarrow(width) ? SMALL_SCREENS : LARGE_SCREENS;
  return steps.find(({ below }) => height < below)?.items ?? 24;
}

export function getColumns(width: number, itemsPerPage: number): number {
  if (isNarrow(width)) return 2;
  return width >= 760 && width < 1024 && itemsPerPage % 3 === 0 ? 3 : 4;
}

/** Sub-categories come first, then the products, then places for a page more of them while there are more. */
export function toCells(
  category: LayoutCategory,
  subCategories: readonly LayoutCategory[],
  { products, knownPlaces, status }: CategoryGoods,
  itemsPerPage: number,
): GridPage {
  const missing = Math.max(0, category.LayoutProducts.length - knownPlaces);
  const coming = status === 'failed' ? 0 : Math.min(missing, itemsPerPage);
  return [
    ...subCategories.map((sub): GridCell => ({ key: `category ${sub.id}`, kind: 'category', category: sub })),
    ...products.map((product): GridCell => ({ key: `product ${product.id}`, kind: 'product', product })),
    ...Array.from({ length: coming }, (_, index): GridCell => ({ key: `coming ${index}`, kind: 'coming' })),
    ...(status === 'failed' ? [{ key: 'failed', kind: 'failed' } as const] : []),
  ];
}

/** At least one page. A tablet’s pages keep cells free for going on and, except on the first one, back. */
export function cutIntoPages(
  cells: GridPage,
  { itemsPerPage, isTablet, isInside }: PageRoom,
): readonly GridPage[] {
  const length = isTablet ? itemsPerPage - 2 : itemsPerPage;
  const firstLength = isTablet && !isInside ? itemsPerPage - 1 : length;
  const pages = [cells.slice(0, firstLength)];
  for (let start = firstLength; start < cells.length; start += length) {
    pages.push(cells.slice(start, start + length));
  }
  return pages;
}

/** The page that shows a cell, by its place among all; the last one when there are fewer. */
export function pageOf(place: number, pages: readonly GridPage[]): number {
  let end = 0;
  const page = pages.findIndex(({ length }) => place < (end += length));
  return page < 0 ? pages.length - 1 : page;
}

export function firstPlaceOf(page: number, pages: readonly GridPage[]): number {
  return pages.slice(0, page).reduce((sum, { length }) => sum + length, 0);
}

function isNarrow(width: number): boolean {
  return width <= 600;
}
