import type { CategoryRecord } from './category-model';

/**
 * Returns the ID of the category and the IDs of the categories above it, the nearest first. A promotion or a kitchen
 * ticket for any of these categories also applies to the product.
 */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
