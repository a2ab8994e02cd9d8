import type { CategoryRecord } from './category-model';

/** Returns the IDs of a product's category and of all its parent categories. */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
