/*
 * Checks how an invoice is divided among print templates, and the parent chains which that
 * division relies on. `categoryTree` builds categories and fills in their `parents`, because
 * `splitInvoiceByTemplates` climbs the tree through `parents` and not through `parentId`. The
 * first test runs one invoice of four lines through five templates, and the second looks at the
 * chains alone.
 */
import { expect, it } from 'vitest';
import { ProductType } from '../core/app-enums';
import type { LegacyPosInvoice } from '../invoices/legacy-pos-invoice';
import { productVariant } from '../offline/catalogue/variant-test-data';
import type { PrintTemplate, TemplateSettings } from '../printing/print-template';
import { CategoryModel } from '../registers/category-model';
import { setCategoryParents } from './set-category-parents';
import { splitInvoiceByTemplates } from './split-invoice-by-templates';

function categoryTree(...parentOf: [id: number, parentId: number | null][]): CategoryModel[] {
  const categories = parentOf.map(
    ([id, parentId]) => new CategoryModel({ id, name: `Category ${id}`, parentId }),
  );
  // Runs only after all the categories exist, because each call gets the complete list to find
  // parents in.
  for (const category of categories) setCategoryParents(categories, category);
  return categories;
}

function template(id: number, settings: TemplateSettings = {}, ...categoryIds: number[]): PrintTemplate {
  const TemplateCategories = categoryIds.map((categoryId) => ({ categoryId }));
  return { id, name: `Template ${id}`, typeId: 2, versionNumber: 2, settings, TemplateCategories };
}

it('prints the receipt whole and on each kitchen ticket the lines of its categories', () => {
  const categories = categoryTree([5, null], [8, 5], [9, 8], [7, null]);
  const categoryOfLine = [5, 9, 7, undefined];
  // The index serves as the variant's id, so the numbers in the expected lists below are positions
  // in `categoryOfLine`.
  const cart = categoryOfLine.map((categoryId, id) => ({
    variant: productVariant(id, { Product: { id, name: '', type: ProductType.SIMPLE, categoryId } }),
  }));
  const invoice: LegacyPosInvoice = {
    id: 1,
    type: 'POSSale',
    invoiceNumber: 1,
    createdAt: '2027-01-01T00:00:00Z',
    totalTaxInclusive: 0,
    PayableInvoice: {},
    VariantToInvoices: cart.map(({ variant: { id, name, sku } }) => ({
      sno: id,
      productVariantId: id,
      sku,
      name,
      quantity: 1,
      costExclusive: 0,
      totalExclusive: 0,
      totalInclusive: 0,
    })),
  };
  const templates = [
    template(1, {}, 5),
    template(3),
    template(2, { forAllCategories: true }),
    template(4, { forUnCategorisedProducts: true }, 7),
    template(6, {}, 99),
  ];

  const jobs = splitInvoiceByTemplates(invoice, templates, cart, categories);

  const printed = jobs.map((job) => [
    job.template.id,
    job.templateIndex,
    job.invoice?.VariantToInvoices.map(({ productVariantId }) => productVariantId),
  ]);
  expect(printed).toEqual([
    [3, 1, [0, 1, 2, 3]],
    [1, 0, [0, 1]],
    [2, 2, [0, 1, 2]],
    [4, 3, [2, 3]],
  ]);
  expect(jobs[0]?.invoice).toBe(invoice);
});

it('knows the categories above a category, nearest first, even in a loop', () => {
  const parents = (categories: CategoryModel[]) =>
    categories.map((category) => category.parents.map(({ id }) => id));
  expect(parents(categoryTree([1, null], [3, 1], [7, 3]))).toEqual([[], [1], [3, 1]]);
  // Categories 1 and 3 are each other's parent. The chain stops before it gets back to the
  // category where it began.
  expect(parents(categoryTree([1, 3], [3, 1], [7, 3]))).toEqual([[3], [1], [3, 1]]);
});
