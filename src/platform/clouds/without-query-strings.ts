/**
 * Removes the query strings and fragments from all URLs in a text that is sent to the app's developers, such as an
 * error message. Query strings can contain signatures that give access to files, or search terms such as a customer's
 * phone number.
 */
export function withoutQueryStrings(text: string): string {
  // Remove the query string from each URL in the text, including any apostrophes and parentheses in it, because
  // `encodeURIComponent` doesn't encode them. But keep an apostrophe or a closing parenthesis at the very end of the
  // URL, because it belongs to the surrounding text.
  return text.replace(/(\/[^\s?#"<>]*)[?#][^\s"<>]*[^\s"'<>)]/g, '$1');
}
