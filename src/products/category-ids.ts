import type { CategoryRecord } from './category-model';

/** The category and those above it, nearest first: what holds for any of them, holds for the product. */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
