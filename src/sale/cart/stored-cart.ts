import type { ProductVariant } from '../../offline/catalogue/variant-types';
import type { CartLine } from './cart-line';
import { emptyCart, type SaleCart } from './sale-cart';

/** What is stored of a cart besides its lines, so that it comes back with the same total. */
export interface CartDetails extends Omit<SaleCart, 'lines'> {
  readonly saleId: string;
}

const variantTexts = new WeakMap<ProductVariant, string>();

/** The lines as JSON. Nearly all of it are variants, which don't change, so their texts are kept. */
export function linesToText(lines: readonly CartLine[]): string {
  const texts = lines.map(({ variant, ...line }) => {
    let text = variantTexts.get(variant);
    if (text === undefined) variantTexts.set(variant, (text = JSON.stringify(variant)));
    return `{"variant":${text},${JSON.stringify(line).slice(1)}`;
  });
  return `[${texts.join()}]`;
}

/** A stored cart that can't be read is an empty one: the till has to open. */
export function readStoredCart(
  linesText: string | null,
  detailsText: string | null,
): { cart: SaleCart; saleId?: string } {
  try {
    const lines = (JSON.parse(linesText ?? '[]') as CartLine[] | null) ?? [];
    if (lines.length === 0) return { cart: emptyCart() };
    const { saleId, ...details } = JSON.parse(detailsText ?? '{}') as Partial<CartDetails>;
    return { cart: { ...emptyCart(), ...details, lines }, saleId };
  } catch (error) {
    console.error('The stored cart can’t be read.', error);
    return { cart: emptyCart() };
  }
}
