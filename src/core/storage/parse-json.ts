/** Parses a stored JSON text. Returns `null` if the text is missing or damaged. */
export function parseJson<T>(text: string | null): T | null {
  try {
    return text === null ? null : (JSON.parse(text) as T | null);
  } catch {
    // Don't log the parser's error, because it quotes the text, which may be secret.
    console.warn('A stored value is not valid JSON. The app ignores the value.');
    return null;
  }
}
