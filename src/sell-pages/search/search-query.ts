import { toWesternDigits } from '../../core/text/to-western-digits';
import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';

/** What is asked for, and what a product must be called to be meant by it. */
export interface SearchQuery {
  readonly code: string;
  readonly name: string;
}

/**
 * A name followed by a number, such as "Cola 4001", asks for the number. Codes have Western digits, whatever
 * the keyboard has.
 */
export function readSearchText(text: string): SearchQuery {
  const [name = '', second = ''] = text.split(' ');
  const number = toWesternDigits(second);
  if (Number(number) > 0) return { code: number, name };
  const whole = toWesternDigits(text);
  return { code: /^\d+$/.test(whole) ? whole : text, name: '' };
}

export function isMeant({ name }: SearchQuery, variant: ProductVariant): boolean {
  const names = `${variant.name} ${variant.Product?.name ?? ''}`;
  return names.toLowerCase().includes(name.toLowerCase());
}
