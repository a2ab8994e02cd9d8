/** A stored record, or null for an unset key. Only for texts that this app wrote itself. */
export function parseJson<T>(text: string | null): T | null {
  return text === null ? null : (JSON.parse(text) as T | null);
}
