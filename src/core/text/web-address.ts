/**
 * Whether a value is an HTTP or HTTPS URL. URLs from outside the app must be checked, because other kinds of URL can
 * run code or start another app.
 */
export function isWebAddress(text: unknown): text is string {
  if (typeof text !== 'string') return false;
  const protocol = URL.parse(text)?.protocol;
  return protocol === 'https:' || protocol === 'http:';
}
