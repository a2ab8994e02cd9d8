import type { CategoryRecord } from '../../../offline/catalogue/category-model';

/** The category and those above it, nearest first: a promotion on any of them counts. */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
