import { type PrintTemplate, SALE_RECEIPT_TYPE } from '../core/settings/print-template';
import { getAllCategoryIdsOfVariant } from '../products/category-ids';
import type { CategoryRecord } from '../products/category-model';
import type { RelatedVariant } from '../products/variant-types';

/** A kitchen ticket that has to be printed: its template, and the IDs of the products on it. */
export interface TemplatePrintJob {
  readonly template: PrintTemplate;
  readonly variantIds: readonly number[];
}

/**
 * Returns the kitchen tickets of a sale, such as one for the drinks and one for the hot dishes. Each ticket has its own
 * template, and the template says which product categories are on the ticket. Subcategories are included. Tickets
 * without products are left out. Templates for sale receipts are skipped, because a receipt lists the whole sale.
 *
 * Call this function only if the setting "pos.on.multiTemplateEnabled" is on. Shops that have switched this setting off
 * don't use kitchen tickets.
 */
export function splitInvoiceByTemplates(
  cartLines: readonly { readonly variant: RelatedVariant }[],
  templates: readonly PrintTemplate[],
  categories: readonly CategoryRecord[],
): TemplatePrintJob[] {
  return templates
    .filter(({ typeId }) => typeId !== SALE_RECEIPT_TYPE)
    .map((template) => ({
      template,
      variantIds: cartLines
        .filter(({ variant }) => takesCategory(template, variant.Product?.categoryId, categories))
        .map(({ variant }) => variant.id),
    }))
    .filter(({ variantIds }) => variantIds.length > 0);
}

function takesCategory(
  { settings, TemplateCategories }: PrintTemplate,
  categoryId: number | null | undefined,
  categories: readonly CategoryRecord[],
): boolean {
  if (!categoryId) return settings.forUnCategorisedProducts ?? false;
  if (settings.forAllCategories) return true;
  const lineage = getAllCategoryIdsOfVariant(categoryId, categories);
  return (TemplateCategories ?? []).some((own) => lineage.includes(own.categoryId));
}
