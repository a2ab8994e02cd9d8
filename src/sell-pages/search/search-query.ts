import type { ProductVariant } from '../../offline/catalogue/variants/variant-types';

/** What is asked for, and what a product must be called to be meant by it. */
export interface SearchQuery {
  readonly code: string;
  readonly name: string;
}

/** A name followed by a number, such as "Cola 4001", asks for the number. */
export function readSearchText(text: string): SearchQuery {
  const [name = '', number] = text.split(' ');
  return Number(number) > 0 ? { code: number ?? '', name } : { code: text, name: '' };
}

export function isMeant({ name }: SearchQuery, variant: ProductVariant): boolean {
  const names = `${variant.name} ${variant.Product?.name ?? ''}`;
  return names.toLowerCase().includes(name.toLowerCase());
}
