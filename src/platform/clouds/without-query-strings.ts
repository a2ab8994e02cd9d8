/**
 * Removes the query strings and fragments from all URLs in a text that is sent to the app's developers, such as an
 * error message. Query strings can contain signatures that give access to files, or search terms such as a customer's
 * phone number.
 */
export function withoutQueryStrings(text: string): string {
  // A URL can contain apostrophes and parentheses, because `encodeURIComponent` doesn't encode them. An apostrophe or a
  // closing parenthesis at the end of the URL belongs to the surrounding text, so keep that character.
  return text.replace(/(\/[^\s?#"<>]*)[?#][^\s"<>]*[^\s"'<>)]/g, '$1');
}
