import type { LayoutCategory } from '../../registers/register-types';

/** Those in the bar, in its order. An entry without a category of the merchant’s, such as favourites, is one. */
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

/** The way to an open category, in a layout that was loaded anew: as far as it still leads. */
export function followTrail(
  trail: readonly LayoutCategory[],
  categories: readonly LayoutCategory[],
): readonly LayoutCategory[] {
  const fresh = trail.map((old) => categories.find(({ id }) => id === old.id));
  const end = fresh.indexOf(undefined);
  return (end < 0 ? fresh : fresh.slice(0, end)).filter((category) => category !== undefined);
}
