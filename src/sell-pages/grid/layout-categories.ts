import type { LayoutCategory } from '../../registers/register-types';

/**
 * Returns the categories for the category bar, sorted by `seq`. These are the merchant's categories without a parent,
 * and special entries such as the favourites, which have no `categoryId`.
 */
export function getTopLevelCategories(categories: readonly LayoutCategory[]): readonly LayoutCategory[] {
  return categories
    .filter(({ categoryId, parentCategoryId }) => !categoryId || !parentCategoryId)
    .sort((a, b) => a.seq - b.seq);
}

export function getSubCategories(
  { categoryId }: LayoutCategory,
  categories: readonly LayoutCategory[],
): readonly LayoutCategory[] {
  return categoryId ? categories.filter(({ parentCategoryId }) => parentCategoryId === categoryId) : [];
}

/**
 * Returns the open categories (`trail`) with their newly loaded data from `categories`. If an open subcategory no
 * longer exists, the result ends with its parent category.
 */
export function followTrail(
  trail: readonly LayoutCategory[],
  categories: readonly LayoutCategory[],
): readonly LayoutCategory[] {
  const fresh = trail.map((old) => categories.find(({ id }) => id === old.id));
  const end = fresh.indexOf(undefined);
  return (end < 0 ? fresh : fresh.slice(0, end)).filter((category) => category !== undefined);
}
