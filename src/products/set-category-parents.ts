import type { CategoryModel, CategoryRecord } from './category-model';

/**
 * Fills `parents` with the category's parent, the parent of that category, and so on. Stops if the categories form a
 * loop.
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
