/**
 * A text for the maker's own eyes, such as an address or an error's message, with every address in it cut off
 * at its query: there stand signatures that open files, and what cashiers search for, such as phone numbers.
 */
export function withoutQueries(text: string): string {
  return text.replace(/(\/[^\s?#"'<>()]*)[?#][^\s"'<>()]*/g, '$1');
}
