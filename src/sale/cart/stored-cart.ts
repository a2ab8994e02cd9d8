import type { CartLine } from './cart-line';
import { emptyCart, type SaleCart } from './sale-cart';

/** What is stored beside a cart’s lines and its people, so that it comes back with the same total. */
export interface CartDetails extends Omit<SaleCart, 'lines' | 'customer' | 'salesman'> {
  readonly saleId: string;
}

const lineTexts = new WeakMap<CartLine, string>();

/** The lines as JSON. A tap changes one of them or few, so the texts of the others are kept. */
export function linesToText(lines: readonly CartLine[]): string {
  // Appending is many times faster than joining such long texts.
  let list = '';
  for (const line of lines) {
    let text = lineTexts.get(line);
    if (text === undefined) lineTexts.set(line, (text = JSON.stringify(line)));
    list += list ? `,${text}` : text;
  }
  return `[${list}]`;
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
