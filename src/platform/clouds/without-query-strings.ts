/**
 * Removes the query strings and fragments from all URLs in a text, because they may contain secrets or customer data.
 */
export function withoutQueryStrings(text: string): string {
  // An apostrophe or a closing parenthesis at the end of a URL belongs to the surrounding text, so keep it.
  return text.replace(/(\/[^\s?#"<>]*)[?#][^\s"<>]*[^\s"'<>)]/g, '$1');
}
