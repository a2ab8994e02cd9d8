import { toWesternDigits } from '../../core/text/to-western-digits';
import type { ProductVariant } from '../../products/variant-types';

/**
 * The text to search for, and a name that the found products must contain. With an empty name, all found products
 * count.
 */
export interface SearchQuery {
  readonly text: string;
  readonly name: string;
}

/**
 * Returns the possible meanings of a text, the most likely one first. The number in "Cola 330 ml" can be a size or the
 * code of a product with that name. If there is no such product, all products with that name are shown. Arabic digits
 * of a code are converted, because the stored codes have Western digits.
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
