import type { CategoryRecord } from './category-model';

/**
 * Returns the ID of a product's category and the IDs of all its parent categories, the nearest one first. Promotions
 * and kitchen tickets that are set up for a parent category also apply to the product.
 */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
