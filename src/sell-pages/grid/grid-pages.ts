import type { CatalogProduct } from '../../products/variant-types';
import type { LayoutCategory } from '../../registers/register-types';
import type { LoadedProducts } from './loaded-products';

export type GridCell =
  | { readonly key: string; readonly kind: 'category'; readonly category: LayoutCategory }
  | { readonly key: string; readonly kind: 'product'; readonly product: CatalogProduct }
  /** A placeholder for a product that is still loading, or a message that products couldn't be loaded. */
  | { readonly key: string; readonly kind: 'loading' | 'failed' };

export type GridPage = readonly GridCell[];

export interface PageRoom {
  /** The number of cells on a page, including the cells for the buttons that turn pages. */
  readonly itemsPerPage: number;
  /** Whether the device is a tablet. On a tablet, the buttons for turning pages take up cells of the page. */
  readonly isTablet: boolean;
  /**
   * Whether the open category is a subcategory. On a tablet, the first page of a subcategory also needs a cell for the
   * button that leads back to the parent category.
   */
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

export function getItemperpage(width: number, height: number): number {
  const steps = isNarrow(width) ? SMALL_SCREENS : LARGE_SCREENS;
  return steps.find(({ below }) => height < below)?.items ?? 24;
}

export function getColumns(width: number, itemsPerPage: number): number {
  if (isNarrow(width)) return 2;
  return width >= 760 && width < 1024 && itemsPerPage % 3 === 0 ? 3 : 4;
}

/**
 * Returns the cells of a category: first its subcategories, then its products, then placeholders for products that are
 * still loading. There are at most as many placeholders as fit on one page.
 */
export function toCells(
  category: LayoutCategory,
  subCategories: readonly LayoutCategory[],
  { products, knownPlaces, status }: LoadedProducts,
  itemsPerPage: number,
): GridPage {
  const missing = Math.max(0, category.LayoutProducts.length - knownPlaces);
  const coming = status === 'failed' ? 0 : Math.min(missing, itemsPerPage);
  return [
    ...subCategories.map((sub): GridCell => ({ key: `category ${sub.id}`, kind: 'category', category: sub })),
    ...products.map((product): GridCell => ({ key: `product ${product.id}`, kind: 'product', product })),
    ...Array.from({ length: coming }, (_, index): GridCell => ({ key: `loading ${index}`, kind: 'loading' })),
    ...(status === 'failed' ? [{ key: 'failed', kind: 'failed' } as const] : []),
  ];
}

/**
 * Divides the cells into pages, and returns at least one page. On a tablet, each page keeps one cell free for the
 * button "Next". It keeps another cell free for the button "Back" if there is a page or a category to go back to.
 */
export function splitIntoPages(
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

/**
 * Returns the number of the page that contains the cell at this position, or the number of the last page if there are
 * fewer cells.
 */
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
