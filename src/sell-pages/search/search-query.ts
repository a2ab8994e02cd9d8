import { toWesternDigits } from '../../core/text/to-western-digits';
import type { ProductVariant } from '../../products/variant-types';

/**
 * A search for products. The app searches for `text`, and then keeps only the products whose name contains `name`. If
 * the cashier types "Cola 330", for example, `text` can be "330" (part of a product code) and `name` "Cola". If `name`
 * is empty, all products that were found are kept.
 */
export interface SearchQuery {
  readonly text: string;
  readonly name: string;
}

/**
 * Splits the text from the search field into several searches. The app tries them one after the other until one finds
 * products. For "Cola 330 ml", the app searches:
 * - for the whole text, including "ml"
 * - for the code 330, but only among products whose name contains the first word, "Cola"
 * - for the first word alone, "Cola"
 *
 * If the text is a code in Arabic digits, the digits are converted, because the stored codes have Western digits.
 */
export function readSearchText(text: string): readonly [SearchQuery, ...SearchQuery[]] {
  const western = toWesternDigits(text);
  const whole = { text: /^\d+$/.test(western) ? western : text, name: '' };
  const [name = ''] = text.split(' ');
  const [, number] = / (\d[\d.]*)/.exec(western) ?? [];
  return number ? [whole, { text: number, name }, { text: name, name: '' }] : [whole];
}

export function isMeant({ name }: SearchQuery, variant: ProductVariant): boolean {
  const names = `${variant.name} ${variant.Product?.name ?? ''}`;
  return names.toLowerCase().includes(name.toLowerCase());
}
