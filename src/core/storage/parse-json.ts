/**
 * Parses a JSON string that the app has stored. Returns `null` if the string is missing or damaged, for example because
 * the device was full and stored only a part of it.
 */
export function parseJson<T>(text: string | null): T | null {
  try {
    return text === null ? null : (JSON.parse(text) as T | null);
  } catch {
    // Don't log the parser's error, because it quotes the string, which may be secret.
    console.warn('A stored value is not valid JSON. The app ignores the value.');
    return null;
  }
}
