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
 * Restores a cart from its JSON. Returns `undefined` if a line can't be read. Without that line, the customer would pay
 * too little.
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

/** Whether a stored line has the necessary fields. Another version of the app may have stored the line without them. */
function isLine(line: Partial<CartLine> | null): boolean {
  return (
    typeof line?.cartToken === 'string' &&
    Boolean(line.variant) &&
    [line.quantity, line.price].every(Number.isFinite) &&
    [line.extras, line.ecards].every(Array.isArray)
  );
}
