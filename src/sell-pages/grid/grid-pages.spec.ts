/*
 * Checks the pure functions behind the tile grid without rendering a component: tiles per screen,
 * division into pages, category lookup, and merging of loaded products. Small factories build the
 * categories and products, and the tests pass plain values from one function to the next, as in
 * loading products and then turning them into cells. The last test is a sequence in which each
 * state builds on an earlier one, so its steps depend on their order.
 */
import { describe, expect, it } from 'vitest';
import { productVariant } from '../../products/variant-data.testing';
import type { CatalogProduct } from '../../products/variant-types';
import type { LayoutCategory } from '../../registers/register-types';
import { splitIntoPages, firstPlaceOf, getColumns, getItemperpage, pageOf, toCells } from './grid-pages';
import { followTrail, getSubCategories, getTopLevelCategories } from './layout-categories';
import { type LoadedProducts, noProducts, markOutdated, addFirstAnswer } from './loaded-products';

/**
 * Without extra fields, a category has no `categoryId` and therefore counts as top-level.
 */
const category = (id: number, fields: Partial<LayoutCategory> = {}): LayoutCategory => ({
  id,
  name: `Category ${id}`,
  seq: id,
  LayoutProducts: [],
  ...fields,
});
/**
 * The cast allows a product with just the fields needed here. The default name makes it visible
 * when newer data replaces a product.
 */
const product = (id: number, name = 'Tea') =>
  ({ id, name, ProductVariants: [productVariant(id)] }) as unknown as CatalogProduct;
/**
 * `to` is excluded: `products(0, 5)` has the IDs 0 to 4.
 */
const products = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => product(from + index));

// Widths up to 600 use the steps for small screens and two columns. The phone on its side is 844
// wide, so its height of 390 falls into the first large step with 4 tiles. Three columns need a
// medium width and a tile count divisible by 3, as with 12 tiles at 800.
it.each([
  ['a payment device', 360, 640, { items: 6, columns: 2 }],
  ['a phone', 390, 844, { items: 10, columns: 2 }],
  ['a phone on its side', 844, 390, { items: 4, columns: 4 }],
  ['a small tablet', 800, 600, { items: 12, columns: 3 }],
  ['a tablet', 1280, 800, { items: 16, columns: 4 }],
])('shows as many tiles on a page as fit on the screen of %s', (_, width, height, { items, columns }) => {
  expect(getItemperpage(width, height)).toBe(items);
  expect(getColumns(width, items)).toBe(columns);
});

describe('dividing the tiles into pages', () => {
  const cells = (count: number) =>
    Array.from({ length: count }, (_, index) => ({ key: String(index), kind: 'loading' }) as const);

  // On a tablet, 12 cells leave 11 for the first page, which needs just "Next", and 10 for later
  // pages: 11 + 10 + 10 + 3 = 34. In a subcategory the first page also needs "Back", so 11 tiles
  // no longer fit on one page.
  it.each([
    { on: 'a phone', count: 20, itemsPerPage: 8, lengths: [8, 8, 4] },
    { on: 'a tablet', count: 34, itemsPerPage: 12, isTablet: true, lengths: [11, 10, 10, 3] },
    { on: 'a tablet with one full page', count: 11, itemsPerPage: 12, isTablet: true, lengths: [11] },
    {
      on: 'a tablet in a subcategory',
      count: 11,
      itemsPerPage: 12,
      isTablet: true,
      isInside: true,
      lengths: [10, 1],
    },
    { on: 'a tablet without products', count: 0, itemsPerPage: 12, isTablet: true, lengths: [0] },
  ])('on $on, fills each page with tiles before it starts the next page', ({ count, lengths, ...room }) => {
    const pages = splitIntoPages(cells(count), { isTablet: false, isInside: false, ...room });
    expect(pages.map(({ length }) => length)).toEqual(lengths);
    // The keys are the original positions, so a lost, repeated or swapped tile would show up here.
    expect(pages.flat()).toEqual(cells(count));
  });

  it('when the screen gets smaller, the first tile of the open page stays visible', () => {
    const cut = (itemsPerPage: number) =>
      splitIntoPages(cells(30), { itemsPerPage, isTablet: false, isInside: false });
    // Page 2 with 10 tiles per page starts at position 20. With 6 per page, page 3 holds positions
    // 18 to 23. Position 99 is past the end and gives the last page, 2.
    const place = firstPlaceOf(2, cut(10));
    expect([pageOf(place, cut(6)), pageOf(place, cut(10)), pageOf(99, cut(10))]).toEqual([3, 2, 2]);
  });
});

describe('the categories of the tile layout', () => {
  const drinks = category(2, { categoryId: 20, seq: 1 });
  const hot = category(3, { categoryId: 21, parentCategoryId: 20 });
  const favourites = category(1, { seq: 5 });
  const layout = [favourites, hot, drinks];

  it('shows categories without a parent in the category bar, and all others as subcategories', () => {
    expect(getTopLevelCategories(layout)).toEqual([drinks, favourites]);
    expect(getSubCategories(drinks, layout)).toEqual([hot]);
    // The favourites have no `categoryId`. Comparing `undefined` with the missing parents of the
    // other entries would wrongly match them, so the result must be empty.
    expect(getSubCategories(favourites, layout)).toEqual([]);
  });

  it('keeps a category open when the layout is loaded again, if the new layout still contains this category', () => {
    const renamed = { ...drinks, name: 'Cold and hot' };
    expect(followTrail([drinks, hot], [renamed, hot])).toEqual([renamed, hot]);
    expect(followTrail([drinks, hot], [renamed])).toEqual([renamed]);
    // The subcategory still exists, but its parent is gone, so the trail is cut before it.
    expect(followTrail([drinks, hot], [hot])).toEqual([]);
  });

  it('shows placeholders for products that are still loading', () => {
    const groceries = category(4, { LayoutProducts: products(0, 50).map(({ id }) => ({ productId: id })) });
    const kinds = (loaded: LoadedProducts) => toCells(groceries, [hot], loaded, 8).map(({ kind }) => kind);
    // The 30 products cover 32 positions of the back end's list. Of the category's 50 entries 18
    // are still missing, which the page size limits to 8 placeholders.
    const first = addFirstAnswer(noProducts, { products: products(0, 30), start: 0, end: 32, isLast: false });
    expect(kinds(noProducts)).toEqual(['category', ...Array<string>(8).fill('loading')]);
    // Cell 0 is the subcategory and cells 1 to 30 are products, so the slice starts at the last
    // product.
    expect(kinds(first).slice(30)).toEqual(['product', ...Array<string>(8).fill('loading')]);
    expect(kinds({ ...first, status: 'failed' }).slice(30)).toEqual(['product', 'failed']);
  });
});

it('when products are loaded again, removes those that the back end no longer lists, without reordering the rest', () => {
  const all = addFirstAnswer(noProducts, { products: products(0, 5), start: 0, end: 8, isLast: true });
  expect(all).toMatchObject({ status: 'complete', nextPlace: 8 });

  // Keeps the five products and sets `nextPlace` back to 0.
  const again = markOutdated(all);
  const names = (loaded: LoadedProducts) => loaded.products.map(({ id, name }) => `${id} ${name}`);
  // Starting at 0 begins a new list of IDs, 3 and 9. Product 3 is replaced where it stands and 9
  // is appended. Nothing is removed yet, because more parts follow.
  const first = { products: [product(3, 'Green tea'), product(9)], start: 0, end: 8, isLast: false };
  // Starts at 8, exactly where the first part ended, so the list is complete with 3, 9 and 1, and
  // products 0, 2 and 4 drop out.
  const last = { products: [product(1)], start: 8, end: 16, isLast: true };
  const fresh = addFirstAnswer(again, first);
  expect(names(fresh)).toEqual(['0 Tea', '1 Tea', '2 Tea', '3 Green tea', '4 Tea', '9 Tea']);
  expect(names(addFirstAnswer(fresh, last))).toEqual(['1 Tea', '3 Green tea', '9 Tea']);

  // Products must stay in the grid as long as the app doesn't have the back end's complete list of products. In the
  // first case, part of the list was stored on the device and may be outdated. In the second case, positions 8 to 11
  // are missing.
  expect(names(addFirstAnswer(fresh, { ...last, isStored: true }))).toEqual(names(fresh));
  expect(names(addFirstAnswer(fresh, { ...last, start: 12 }))).toEqual(names(fresh));

  // Products that were requested before the call to `markOutdated` may be outdated when they arrive. The app must then
  // load all products again from position 0.
  for (const start of [0, 4]) {
    // `markOutdated` turns "loading" into "outdated". The late answer then leaves `nextPlace` at
    // 0, although it ends at 8 and is marked as the last part.
    const loading = { ...all, nextPlace: start, status: 'loading' } as const;
    const late = { products: products(5, 8), start, end: 8, isLast: true };
    expect(addFirstAnswer(markOutdated(loading), late)).toMatchObject({ status: 'partial', nextPlace: 0 });
  }
});
