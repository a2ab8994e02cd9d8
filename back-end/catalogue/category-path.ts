import type { Category } from './catalogue-types';

/** Returns the ID of a category, followed by the IDs of its parent categories, nearest first. */
export function categoryPath(categories: readonly Category[], categoryId: number | null): readonly number[] {
  const category = categories.find(({ id }) => id === categoryId);
  return category ? [category.id, ...categoryPath(categories, category.parentId)] : [];
}
