import type { CartRules } from '../../sale/cart/sale-cart';
import type { SellItem } from '../../sale/cart/adding/sell-item';
import type { Quotation, QuotedLine } from '../quotation';
import { quotationLineToCartItem } from './quotation-line-to-cart-item';

/** Why a quoted line can’t become one of the cart. What was deleted has no name any more. */
export type LeftOut =
  | { readonly reason: 'deleted' }
  /** Nobody has chosen its serial numbers or batches. */
  | { readonly reason: 'tracked' | 'unsellable'; readonly name: string };

interface QuotedItem extends SellItem {
  readonly line: QuotedLine;
}

export interface MappedLines {
  /** what is still sold */
  readonly items: readonly QuotedItem[];
  readonly leftOut: readonly LeftOut[];
}

/** Checks what was quoted against the catalogue as it is now; the cart itself looks at the stock. */
export function mapQuotationLines(
  { VariantToQuotations: quoted = [] }: Pick<Quotation, 'VariantToQuotations'>,
  rules: CartRules,
): MappedLines {
  if (quoted.length === 0) return { items: [], leftOut: [{ reason: 'deleted' }] };

  const items: QuotedItem[] = [];
  const leftOut: LeftOut[] = [];
  for (const line of quoted) {
    if (!line.quantity) continue;
    const item = quotationLineToCartItem(line, rules);
    const problem = problemOf(item);
    if (problem) leftOut.push(problem);
    else if (item) items.push({ ...item, line });
  }
  return { items, leftOut };
}

function problemOf(item: SellItem | undefined): LeftOut | undefined {
  if (!item) return { reason: 'deleted' };
  const { variant } = item;
  if (!variant.isSellable) return { reason: 'unsellable', name: variant.name };
  return variant.trackType ? { reason: 'tracked', name: variant.name } : undefined;
}
