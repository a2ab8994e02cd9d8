import { htmlEntities } from '../../core/text/html-entities';

/** A piece of a document that is safe to show. Only `html` makes them. */
export class Markup {
  constructor(readonly text: string) {}
}

export type Part = Markup | string | number | false | null | undefined | readonly Part[];

/** Markup with values in it, each escaped unless it is markup itself. What is missing or off leaves nothing. */
export function html(fixed: TemplateStringsArray, ...values: readonly Part[]): Markup {
  return new Markup(fixed.reduce((text, next, position) => text + textOf(values[position - 1]) + next));
}

function textOf(part: Part): string {
  if (part instanceof Markup) return part.text;
  if (typeof part === 'object' && part !== null) return part.map(textOf).join('');
  return part === false || part === null || part === undefined ? '' : htmlEntities(part);
}
