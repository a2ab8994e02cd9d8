import type { Category } from './goods';

/** Ids of a category and everything above it, nearest first. */
export function categoryPath(categories: readonly Category[], categoryId: number | null): readonly number[] {
  const category = categories.find(({ id }) => id === categoryId);
  return category ? [category.id, ...categoryPath(categories, category.parentId)] : [];
}
