/*
 * Runs small made-up sales and category trees through the app's functions and compares the exact
 * results, including their order. One helper links categories for both tests, and the other builds
 * kitchen templates for the first.
 */
import { expect, it } from 'vitest';
import { ProductType } from '../core/app-enums';
import type { PrintTemplate, TemplateSettings } from '../core/settings/print-template';
import { CategoryModel } from '../products/category-model';
import { setCategoryParents } from '../products/set-category-parents';
import { productVariant } from '../products/variant-data.testing';
import { splitInvoiceByTemplates } from './kitchen-tickets';

function categoryTree(...parentOf: [id: number, parentId: number | null][]): CategoryModel[] {
  const categories = parentOf.map(
    ([id, parentId]) => new CategoryModel({ id, name: `Category ${id}`, parentId }),
  );
  // Needs the complete list, because a parent may come after its child, as in [1, 3], [3, 1].
  for (const category of categories) setCategoryParents(categories, category);
  return categories;
}

function template(id: number, settings: TemplateSettings = {}, ...categoryIds: number[]): PrintTemplate {
  const TemplateCategories = categoryIds.map((categoryId) => ({ categoryId }));
  return { id, name: `Template ${id}`, typeId: 2, versionNumber: 2, settings, TemplateCategories };
}

it('puts each product of a sale on the kitchen tickets for its category', () => {
  const categories = categoryTree([5, null], [8, 5], [9, 8], [7, null]);
  const categoryOfLine = [5, 9, 7, undefined];
  // The index becomes the variant's ID, so the expected IDs are positions in categoryOfLine.
  const cart = categoryOfLine.map((categoryId, id) => ({
    variant: productVariant(id, { Product: { id, name: '', type: ProductType.SIMPLE, categoryId } }),
  }));
  const templates = [
    template(1, {}, 5),
    { ...template(3), typeId: 1 },
    template(2, { forAllCategories: true }),
    template(4, { forUnCategorisedProducts: true }, 7),
    template(6, {}, 99),
  ];

  const jobs = splitInvoiceByTemplates(cart, templates, categories);

  // Variant 1 is on ticket 1 because its category 9 leads through 8 to 5. Variant 3 has no
  // category, so even forAllCategories leaves it out. Template 3 is for sale receipts, and nothing
  // matches template 6.
  expect(jobs.map((job) => [job.template.id, job.variantIds])).toEqual([
    [1, [0, 1]],
    [2, [0, 1, 2]],
    [4, [2, 3]],
  ]);
});

it('finds all parents of a category, even if two categories are each other’s parents', () => {
  const parents = (categories: CategoryModel[]) =>
    categories.map((category) => category.parents.map(({ id }) => id));
  expect(parents(categoryTree([1, null], [3, 1], [7, 3]))).toEqual([[], [1], [3, 1]]);
  // From 7, the search reaches 3 and 1, then ends instead of returning to 3.
  expect(parents(categoryTree([1, 3], [3, 1], [7, 3]))).toEqual([[3], [1], [3, 1]]);
});
