import type { SellItem } from '../../sale/cart/adding/sell-item';
import type { CartRules } from '../../sale/cart/sale-cart';
import type { Quotation, QuotedLine } from '../quotation';
import { quotationLineToCartItem } from './quotation-line-to-cart-item';

/**
 * The reason why a quoted product can't be put into the cart. `name` is the name of the product, which isn't known if
 * the product was deleted.
 */
export type LineProblem =
  | { readonly reason: 'deleted' }
  /**
   * Why a quoted product can't be put into the cart.
   * "tracked": the product has serial numbers or batches, so the cashier has to add it by hand.
   * "unsellable": the product isn't for sale any more.
   */
  | { readonly reason: 'tracked' | 'unsellable'; readonly name: string };

interface QuotedItem extends SellItem {
  readonly line: QuotedLine;
}

export interface MappedLines {
  /** The quoted products that can still be sold. */
  readonly items: readonly QuotedItem[];
  readonly problems: readonly LineProblem[];
}

/**
 * Finds out which quoted products can still be sold. The stock isn't checked here, but later, when the products are put
 * into the cart.
 */
export function mapQuotationLines(
  { VariantToQuotations: quoted = [] }: Pick<Quotation, 'VariantToQuotations'>,
  rules: CartRules,
): MappedLines {
  if (quoted.length === 0) return { items: [], problems: [{ reason: 'deleted' }] };

  const items: QuotedItem[] = [];
  const problems: LineProblem[] = [];
  for (const line of quoted) {
    if (!line.quantity) continue;
    const item = quotationLineToCartItem(line, rules);
    const problem = problemOf(item);
    if (problem) problems.push(problem);
    else if (item) items.push({ ...item, line });
  }
  return { items, problems };
}

function problemOf(item: SellItem | undefined): LineProblem | undefined {
  if (!item) return { reason: 'deleted' };
  const { variant } = item;
  if (!variant.isSellable) return { reason: 'unsellable', name: variant.name };
  return variant.trackType ? { reason: 'tracked', name: variant.name } : undefined;
}
