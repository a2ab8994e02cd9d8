/**
 * Groups of characters that searches treat as the same, because people use them in place of each other: Arabic letters
 * that differ only in a mark, and the Western, Arabic and Persian forms of each digit.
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

/** Converts a text for comparison in searches. All spellings of the same text give the same result. */
export function foldText(text: string): string {
  return text.toLowerCase().replace(/[أإآةى٠-٩۰-۹]/g, (letter) => groups.get(letter)?.[0] ?? letter);
}

/** Returns all characters that searches treat as the same as this letter, in the order in which an index sorts them. */
export function spellingsOf(letter: string): string[] {
  const spellings = groups.get(letter) ?? [letter.toUpperCase(), letter.toLowerCase()];
  return spellings.filter((spelling) => spelling.length === 1).sort();
}
