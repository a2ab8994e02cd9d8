/**
 * Groups of characters that searches treat as equal, because people often type one instead of another: Arabic letters
 * that look alike, and the Western, Arabic and Persian forms of each digit.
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

/**
 * Prepares a text for a comparison in a search. Texts that differ only in upper and lower case, in similar Arabic
 * letters or in the form of their digits give the same result.
 */
export function foldText(text: string): string {
  return text.toLowerCase().replace(/[أإآةى٠-٩۰-۹]/g, (letter) => groups.get(letter)?.[0] ?? letter);
}

/**
 * Returns all characters that searches treat as equal to `letter`. They are sorted by their character codes, as in the
 * indexes of the database.
 */
export function spellingsOf(letter: string): string[] {
  const spellings = groups.get(letter) ?? [letter.toUpperCase(), letter.toLowerCase()];
  return spellings.filter((spelling) => spelling.length === 1).sort();
}
