import { Dexie, type Table } from 'dexie';
import { spellingsOf } from './fold-text';

/**
 * Finds the rows whose value in `index` starts with the given text, in upper or lower case. For example, "co" finds
 * "COFFEE", "Cola" and "cocoa". These can be far apart in the index, so the function looks up "CO", "Co", "cO" and "co"
 * one after the other, and skips the rows in between.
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
    // Stop at the first value that isn't a string. The search starts at a string, and IndexedDB sorts only binary data
    // and arrays after the strings, so no more strings can follow.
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
 * Returns where `findByPrefix` can continue its search, so that it skips rows that can't match. The index is
 * case-sensitive, so "CO", "Co" and "co" are in different places. The result is the first such spelling of `text` that
 * comes at or after `bound`.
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
