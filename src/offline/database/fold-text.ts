/**
 * Letters and digits that people use in place of each other: Arabic letters that differ only in a mark, and the digits
 * of both scripts. Searches treat the members of a group as the same.
 */
const sameLetters = [
  'اأإآ',
  'هة',
  'يى',
  ...Array.from({ length: 10 }, (_, digit) =>
    String.fromCharCode(0x30 + digit, 0x660 + digit, 0x6f0 + digit),
  ),
];
const groups = new Map(
  sameLetters.map((group) => Array.from(group)).flatMap((group) => group.map((letter) => [letter, group])),
);

/** Converts a text into the form in which searches compare texts. */
export function foldText(text: string): string {
  return text.toLowerCase().replace(/[أإآةى٠-٩۰-۹]/g, (letter) => groups.get(letter)?.[0] ?? letter);
}

/** Returns all spellings of a letter, in the order in which an index sorts them. */
export function spellingsOf(letter: string): string[] {
  const spellings = groups.get(letter) ?? [letter.toUpperCase(), letter.toLowerCase()];
  return spellings.filter((spelling) => spelling.length === 1).sort();
}
