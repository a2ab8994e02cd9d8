/**
 * Removes the query strings and fragments from all URLs in text that is sent to the app's developers, such as an error
 * message. Query strings can contain signatures that give access to files, or search terms such as a customer's phone
 * number.
 */
export function withoutQueryStrings(text: string): string {
  // Remove the query string from each URL in the text. A query string can contain apostrophes and parentheses, because
  // `encodeURIComponent` leaves them as they are, so remove these too. But an apostrophe or a closing parenthesis at
  // the very end belongs to the surrounding text, as in "(see https://example.com/?a=1)", so keep it.
  return text.replace(/(\/[^\s?#"<>]*)[?#][^\s"<>]*[^\s"'<>)]/g, '$1');
}
