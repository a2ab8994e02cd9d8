/** Whether a text is an HTTP or HTTPS URL. Check URLs from outside the app, because other kinds can run code. */
export function isWebAddress(text: unknown): text is string {
  if (typeof text !== 'string') return false;
  const protocol = URL.parse(text)?.protocol;
  return protocol === 'https:' || protocol === 'http:';
}
