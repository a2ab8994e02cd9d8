const SYMBOLS = '0123456ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** Creates a random code, such as the ID of a cart line. Don't use it for secrets, because it can be guessed. */
export function generateRandomCode(length = 8): string {
  return Array.from({ length }, () => SYMBOLS.charAt(Math.random() * SYMBOLS.length)).join('');
}
