import { htmlEntities } from '../../core/text/html-entities';

/**
 * HTML that can safely be inserted into a document, because all strings inserted into it are escaped. To create a
 * `Markup`, always use the function `html`.
 */
export class Markup {
  constructor(readonly text: string) {}
}

export type Part = Markup | string | number | false | null | undefined | readonly Part[];

/**
 * The tag for template literals that contain HTML. Inserted strings are escaped, but inserted `Markup` isn't.
 * `undefined` and `false` are left out.
 */
export function html(fixed: TemplateStringsArray, ...values: readonly Part[]): Markup {
  return new Markup(fixed.reduce((text, next, position) => text + textOf(values[position - 1]) + next));
}

function textOf(part: Part): string {
  if (part instanceof Markup) return part.text;
  if (typeof part === 'object' && part !== null) return part.map(textOf).join('');
  return part === false || part === null || part === undefined ? '' : htmlEntities(part);
}
