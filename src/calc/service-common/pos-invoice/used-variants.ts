import { BadRequestException } from '../errors/base-error';
import type { ProductVariant } from '../product/product-variant';
import type { VariantToInvoice } from './invoice-row';
import { compositeRate, posInvoiceCalculationService as money } from './pos-invoice-calculation-service';

/**
 * A variant that is sold, either alone or as part of another product. `requiredQuantity` is the number of units that
 * the whole sale needs.
 */
export interface UsedVariant extends ProductVariant {
  requiredQuantity?: number;
}

type UsingRow = Pick<VariantToInvoice, 'sku' | 'quantity' | 'VariantToInvoiceExtras'>;

/**
 * Returns every variant whose stock has to be checked before a sale: the sold variants, the content of packs and
 * composite products, and the products that are used up by extras, such as the cheese for "extra cheese".
 */
export function getAllUsedVariants(
  variants: readonly ProductVariant[],
  rows: readonly UsingRow[],
): UsedVariant[] {
  const used: UsedVariant[] = [];
  for (const row of rows) {
    const variant = variants.find(({ sku }) => sku === row.sku);
    if (!variant) continue;
    pushUsedVariantForSell(used, variant, row.quantity);
    if (variant.type === 'composite') pushParts(used, variant, row.quantity);
    else if (variant.type === 'package') pushContent(used, variant, row.quantity);
    else if (variant.VariantExtraLocations?.length) pushExtras(used, variant, row);
  }
  return used;
}

export function pushUsedVariantForSell(list: UsedVariant[], variant: ProductVariant, quantity: number): void {
  const known = list.find(({ sku }) => sku === variant.sku);
  if (known) known.requiredQuantity = money.add(known.requiredQuantity, quantity);
  else list.push({ ...variant, requiredQuantity: quantity });
}

function pushParts(used: UsedVariant[], { children = [] }: ProductVariant, quantity: number): void {
  for (const part of children) {
    const needed = money.multiply(compositeRate(part), quantity);
    const link = part.type === 'package' ? part.VariantToPackages?.[0] : undefined;
    if (link?.ProductVariant)
      pushUsedVariantForSell(used, link.ProductVariant, money.multiply(link.rate, needed));
    pushUsedVariantForSell(used, part, needed);
  }
}

function pushContent(used: UsedVariant[], { children = [] }: ProductVariant, quantity: number): void {
  for (const unit of children) {
    pushUsedVariantForSell(used, unit, money.multiply(unit.VariantToPackages?.[0]?.rate, quantity));
  }
}

function pushExtras(used: UsedVariant[], variant: ProductVariant, row: UsingRow): void {
  for (const { extraId, quantity, rate } of row.VariantToInvoiceExtras) {
    const location = variant.VariantExtraLocations?.find((offered) => offered.extraId === extraId);
    if (!location) throw new BadRequestException(`Extra not found: ${extraId}`);
    const { hasOtherProduct, ProductVariant: own } = location.Extra ?? {};
    if (hasOtherProduct && own) pushUsedVariantForSell(used, own, money.multiply(quantity, rate || 1));
  }
}
