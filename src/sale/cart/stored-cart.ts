import type { CartLine } from './cart-line';
import { emptyCart, type SaleCart } from './sale-cart';

/**
 * Everything in a stored cart except its lines, customer and salesman, which are stored separately. For example, this
 * data contains the discount on the whole cart.
 */
export interface CartDetails extends Omit<SaleCart, 'lines' | 'customer' | 'salesman'> {
  readonly saleId: string;
}

const lineTexts = new WeakMap<CartLine, string>();

/** Converts the lines to JSON. Caches the JSON of each line, since most changes affect only a few lines. */
export function linesToText(lines: readonly CartLine[]): string {
  // Appending to a string is many times faster here than joining an array of long strings.
  let list = '';
  for (const line of lines) {
    let text = lineTexts.get(line);
    if (text === undefined) lineTexts.set(line, (text = JSON.stringify(line)));
    list += list ? `,${text}` : text;
  }
  return `[${list}]`;
}

/**
 * Restores a cart from its JSON. Returns `undefined` if any line can't be read, because a cart with a missing line
 * would let the customer leave without paying for that product.
 */
export function readStoredCart(
  linesText: string | null,
  detailsText: string | null,
): { cart: SaleCart; saleId?: string } | undefined {
  try {
    const lines = (JSON.parse(linesText ?? '[]') as CartLine[] | null) ?? [];
    if (lines.length === 0) return { cart: emptyCart() };
    if (!lines.every(isLine)) throw new Error('A line of the cart lacks fields that the app needs.');
    const { saleId, ...details } = JSON.parse(detailsText ?? '{}') as Partial<CartDetails>;
    return { cart: { ...emptyCart(), ...details, lines }, saleId };
  } catch (error) {
    console.error('The stored cart could not be read.', error);
    return undefined;
  }
}

/**
 * Whether a stored line has the fields that are needed to show and sell it. Some of them may be missing if another
 * version of the app stored the line, or if the stored data is damaged.
 */
function isLine(line: Partial<CartLine> | null): boolean {
  return (
    typeof line?.cartToken === 'string' &&
    Boolean(line.variant) &&
    [line.quantity, line.price].every(Number.isFinite) &&
    [line.extras, line.ecards].every(Array.isArray)
  );
}
