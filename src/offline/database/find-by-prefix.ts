import { Dexie, type Table } from 'dexie';
import { spellingsOf } from './fold-text';

/**
 * Finds rows whose value in `index` begins with `text`. The index is case-sensitive, so this function looks up "AB",
 * "Ab", "aB" and "ab" separately.
 */
export async function findByPrefix<Row>(
  table: Table<Row, number>,
  index: string,
  text: string,
  most: number,
): Promise<Row[]> {
  const found: Row[] = [];
  let spelling: string | undefined = firstSpelling(text);
  while (spelling !== undefined && found.length < most) {
    const next = await table.where(index).aboveOrEqual(spelling).first();
    if (!next) break;
    const value: unknown = Dexie.getByKeyPath(next, index);
    // The index is sorted by type. So if this value isn't a string, there are no more strings to find.
    if (typeof value !== 'string') break;
    const beginning = value.slice(0, text.length);
    spelling = nextSpelling(text, beginning);
    if (spelling !== beginning) continue;
    found.push(
      ...(await table
        .where(index)
        .startsWith(beginning)
        .limit(most - found.length)
        .toArray()),
    );
    spelling = nextSpelling(text, `${beginning}\uffff`);
  }
  return found;
}

/**
 * Returns the first spelling of `text` that doesn't come before `bound`. The spellings of "ab" have this order: "AB",
 * "Ab", "aB", "ab".
 */
function nextSpelling(text: string, bound: string): string | undefined {
  let next: string | undefined;
  let common = '';
  for (let position = 0; position < text.length; position++) {
    const letters = spellingsOf(text.charAt(position));
    const limit = bound.charAt(position);
    const higher = letters.find((letter) => letter > limit);
    if (higher !== undefined) next = common + higher + firstSpelling(text.slice(position + 1));
    if (!letters.includes(limit)) return next;
    common += limit;
  }
  return bound.length > text.length ? next : common;
}

function firstSpelling(text: string): string {
  return Array.from({ length: text.length }, (_, position) => spellingsOf(text.charAt(position))[0]).join('');
}
