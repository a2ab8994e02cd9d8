/**
 * Removes the query strings and fragments from all URLs in a text that is sent to the app's developers, such as an
 * error message. Query strings can contain signatures that give access to files, or search terms such as a customer's
 * phone number.
 */
export function withoutQueryStrings(text: string): string {
  return text.replace(/(\/[^\s?#"'<>()]*)[?#][^\s"'<>()]*/g, '$1');
}
