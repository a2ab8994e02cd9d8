import type { CategoryRecord } from './category-model';

/**
 * Returns the ID of a product's category and the IDs of all categories above it, with the nearest one first. Promotions
 * and kitchen tickets for any of these categories also apply to the product.
 */
export function getAllCategoryIdsOfVariant(
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): number[] {
  if (!categoryId) return [];
  const category = categories.find(({ id }) => id === categoryId);
  return [categoryId, ...(category?.parents ?? []).map(({ id }) => id)];
}
