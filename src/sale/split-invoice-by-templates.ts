import type { LegacyPosInvoice } from '../invoices/legacy-pos-invoice';
import type { RelatedVariant } from '../offline/catalogue/variant-types';
import type { PrintTemplate } from '../printing/print-template';
import type { CategoryModel } from '../registers/category-model';

/** Something to print on one template. */
export interface TemplatePrintJob {
  /** null where the receipt is rendered already */
  readonly invoice: LegacyPosInvoice | null;
  readonly template: PrintTemplate;
  /** the template's position in the merchant's list */
  readonly templateIndex: number;
  readonly saleReceiptHtml?: string;
  readonly kitchenReceiptHtml?: string;
  /** the rendered HTML on its way to a printer */
  base64Data?: string;
}

const SALE_RECEIPT_ID = 3;

/**
 * The default sale receipt with the whole invoice, then each kitchen ticket that has lines to show: those
 * of its categories and of the categories below them.
 */
export function splitInvoiceByTemplates(
  invoice: LegacyPosInvoice,
  templates: readonly PrintTemplate[],
  cartLines: readonly { readonly variant: RelatedVariant }[],
  categories: readonly CategoryModel[],
): TemplatePrintJob[] {
  const categoryOfVariant = (variantId: number) =>
    cartLines.find(({ variant }) => variant.id === variantId)?.variant.Product?.categoryId;

  const receipts: TemplatePrintJob[] = [];
  const tickets: TemplatePrintJob[] = [];
  templates.forEach((template, templateIndex) => {
    if (template.id === SALE_RECEIPT_ID) {
      receipts.push({ invoice, template, templateIndex });
      return;
    }
    const lines = invoice.VariantToInvoices.filter(({ productVariantId }) =>
      takesCategory(template, categoryOfVariant(productVariantId), categories),
    );
    if (lines.length > 0) {
      const ticket = structuredClone({ ...invoice, VariantToInvoices: lines });
      tickets.push({ invoice: ticket, template, templateIndex });
    }
  });
  return [...receipts, ...tickets];
}

function takesCategory(
  { settings, TemplateCategories }: PrintTemplate,
  categoryId: number | null | undefined,
  categories: readonly CategoryModel[],
): boolean {
  if (!categoryId) return settings.forUnCategorisedProducts ?? false;
  if (settings.forAllCategories) return true;
  const parents = categories.find(({ id }) => id === categoryId)?.parents ?? [];
  const lineage = [categoryId, ...parents.map(({ id }) => id)];
  return (TemplateCategories ?? []).some((own) => lineage.includes(own.categoryId));
}
