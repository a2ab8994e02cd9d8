/** Texts from outside may hold addresses of other kinds, which would run as code or start another app. */
export function isWebAddress(text: unknown): text is string {
  if (typeof text !== 'string') return false;
  const protocol = URL.parse(text)?.protocol;
  return protocol === 'https:' || protocol === 'http:';
}
