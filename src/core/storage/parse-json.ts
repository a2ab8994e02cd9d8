/**
 * A stored record, or null for an unset key. Only for texts that this app wrote itself. One that can't be read,
 * since a full or failing device cut it off, counts as unset.
 */
export function parseJson<T>(text: string | null): T | null {
  try {
    return text === null ? null : (JSON.parse(text) as T | null);
  } catch {
    // The parser's own message quotes the text, which may be a secret.
    console.warn('A stored value can’t be read and counts as unset.');
    return null;
  }
}
