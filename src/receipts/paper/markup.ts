import { htmlEntities } from '../../core/text/html-entities';

/** HTML that can be safely inserted into a document. Only the function `html` creates it. */
export class Markup {
  constructor(readonly text: string) {}
}

export type Part = Markup | string | number | false | null | undefined | readonly Part[];

/**
 * Creates markup from a template with values. Text values are escaped, but values that are already markup aren't.
 * Missing values and `false` are left out.
 */
export function html(fixed: TemplateStringsArray, ...values: readonly Part[]): Markup {
  return new Markup(fixed.reduce((text, next, position) => text + textOf(values[position - 1]) + next));
}

function textOf(part: Part): string {
  if (part instanceof Markup) return part.text;
  if (typeof part === 'object' && part !== null) return part.map(textOf).join('');
  return part === false || part === null || part === undefined ? '' : htmlEntities(part);
}
