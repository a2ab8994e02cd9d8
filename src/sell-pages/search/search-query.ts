import { toWesternDigits } from '../../core/text/to-western-digits';
import type { ProductVariant } from '../../products/variant-types';

/** A search for `text`, such as "330". The app only keeps products whose name contains `name`, such as "Cola". */
export interface SearchQuery {
  readonly text: string;
  readonly name: string;
}

/**
 * Returns the searches to try one after the other. For "Cola 330", these are "Cola 330", the code 330 with the name
 * "Cola", and "Cola".
 */
export function readSearchText(text: string): readonly [SearchQuery, ...SearchQuery[]] {
  const western = toWesternDigits(text);
  // Product codes are stored with Western digits.
  const whole = { text: /^\d+$/.test(western) ? western : text, name: '' };
  const [name = ''] = text.split(' ');
  const [, number] = / (\d[\d.]*)/.exec(western) ?? [];
  return number ? [whole, { text: number, name }, { text: name, name: '' }] : [whole];
}

export function isMeant({ name }: SearchQuery, variant: ProductVariant): boolean {
  const names = `${variant.name} ${variant.Product?.name ?? ''}`;
  return names.toLowerCase().includes(name.toLowerCase());
}
