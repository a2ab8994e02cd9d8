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

/** Undefined for one that can't be read, be it for a single line: without it goods would leave unpaid. */
export function readStoredCart(
  linesText: string | null,
  detailsText: string | null,
): { cart: SaleCart; saleId?: string } | undefined {
  try {
    const lines = (JSON.parse(linesText ?? '[]') as CartLine[] | null) ?? [];
    if (lines.length === 0) return { cart: emptyCart() };
    if (!lines.every(isLine)) throw new Error('This version of the app doesn’t know such a line.');
    const { saleId, ...details } = JSON.parse(detailsText ?? '{}') as Partial<CartDetails>;
    return { cart: { ...emptyCart(), ...details, lines }, saleId };
  } catch (error) {
    console.error('The stored cart can’t be read.', error);
    return undefined;
  }
}

/** Whether a line of another version, or of a failing device, has what it is shown and paid by. */
function isLine(line: Partial<CartLine> | null): boolean {
  return (
    typeof line?.cartToken === 'string' &&
    Boolean(line.variant) &&
    [line.quantity, line.price].every(Number.isFinite) &&
    [line.extras, line.ecards].every(Array.isArray)
  );
}
