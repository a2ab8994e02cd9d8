import type { CategoryModel, CategoryRecord } from './category-model';

/**
 * Fills the `parents` of a category with its parent category, the parent of that category, and so on. If the categories
 * form a loop, each of them is added only once.
 */
export function setCategoryParents(categories: readonly CategoryRecord[], category: CategoryModel): void {
  const parents: CategoryRecord[] = [];
  let parent = parentOf(category, categories);
  while (parent && parent.id !== category.id && !parents.includes(parent)) {
    parents.push(parent);
    parent = parentOf(parent, categories);
  }
  category.parents = parents;
}

function parentOf(
  { parentId }: CategoryRecord,
  categories: readonly CategoryRecord[],
): CategoryRecord | undefined {
  return categories.find(({ id }) => id === parentId);
}
