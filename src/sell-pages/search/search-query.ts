import { toWesternDigits } from '../../core/text/to-western-digits';
import type { ProductVariant } from '../../products/variant-types';

/** What is asked for, and what a product must be called to be meant by it. */
export interface SearchQuery {
  readonly text: string;
  readonly name: string;
}

/**
 * What a text may mean, the likeliest first. The number in "Cola 330 ml" is a size or the code of a product with
 * that name, and where there is no such product, others of that name may do. Codes have Western digits, whatever
 * the keyboard has.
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
