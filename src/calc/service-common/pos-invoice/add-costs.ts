/*
 * Matches invoice rows to variants by id and returns new row objects with the cost, but writes the
 * costs of extras into the caller's own objects.
 */
import type { ProductVariant } from '../product/product-variant';
import type { VariantToInvoice, VariantToInvoiceExtra } from './invoice-row';
import {
  posInvoiceCalculationService as money,
  type TaxConfiguration,
} from './pos-invoice-calculation-service';

/** Adds the merchant's costs for the sold products to the rows of an invoice. Profit reports need these costs. */
export function addCostsToVariantToInvoices(
  rows: readonly VariantToInvoice[] = [],
  variants: readonly ProductVariant[] = [],
  configuration: TaxConfiguration = {},
): VariantToInvoice[] {
  return rows.map((row) => {
    const variant = variants.find(({ id }) => id === row.productVariantId);
    // Without a matching variant, the row keeps its old values and its extras aren't touched.
    if (!variant) return row;
    for (const extra of row.VariantToInvoiceExtras) extra.cost = costOfExtra(extra, variant, configuration);
    // `||` also skips a pack cost of 0, so such a row gets the variant's cost.
    const cost = row.packCost || money.calculateVariantPrice(variant, 'cost');
    return { ...row, oldCost: cost, newCost: cost };
  });
}

function costOfExtra(
  { productVariantId }: VariantToInvoiceExtra,
  { VariantExtraLocations = [] }: ProductVariant,
  configuration: TaxConfiguration,
): number {
  if (!productVariantId) return 0;
  const extra = VariantExtraLocations.find(
    ({ Extra }) => Extra?.productVariantId === productVariantId,
  )?.Extra;
  // Only an extra that is linked to another, loaded product has a cost.
  if (!extra?.hasOtherProduct || !extra.ProductVariant) return 0;
  return money.calculateExclusivePrice(extra.ProductVariant, configuration, 'cost');
}
