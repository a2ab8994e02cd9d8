import { Dexie, type Table } from 'dexie';
import { spellingsOf } from './fold-text';

/**
 * Finds rows whose value in `index` begins with `text`. Ignores upper and lower case and treats similar Arabic letters
 * as equal. In the index, however, "AB", "Ab" and "ab" are different values, and there can be many other rows between
 * them. Reading all these rows would be slow, so this function looks up each spelling separately.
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
    // IndexedDB sorts strings after numbers and dates, but before binary data and arrays. So if this value isn't a
    // string, there are no more strings to find.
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
 * Returns the next spelling of `text` to look up in the index: the first one that doesn't come before `bound`. For
 * example, the index sorts the spellings of "ab" in the order "AB", "Ab", "aB", "ab". If `bound` is "Ac", the result is
 * "aB". Returns `undefined` if all spellings come before `bound`.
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
