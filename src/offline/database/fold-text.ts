/**
 * What people write for one another: Arabic letters that differ in a mark, and the digits of both scripts.
 * A search takes them for the same.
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

/** A text as searches compare it. */
export function foldText(text: string): string {
  return text.toLowerCase().replace(/[أإآةى٠-٩۰-۹]/g, (letter) => groups.get(letter)?.[0] ?? letter);
}

/** Every way to write a letter, in the order of an index. */
export function spellingsOf(letter: string): string[] {
  const spellings = groups.get(letter) ?? [letter.toUpperCase(), letter.toLowerCase()];
  return spellings.filter((spelling) => spelling.length === 1).sort();
}
