/**
 * Returns a short hash (up to 6 hexadecimal digits) that helps to tell strings apart. It isn't secure, and two strings
 * may have the same hash.
 */
export function generateShortHash(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(31, hash) + text.charCodeAt(index)) | 0;
  }
  return Math.abs(hash).toString(16).slice(0, 6);
}
