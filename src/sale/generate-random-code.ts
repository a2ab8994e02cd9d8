const SYMBOLS = '0123456ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** Creates a random code, such as the ID of a cart line. The code isn't safe enough for secrets. */
export function generateRandomCode(length = 8): string {
  return Array.from({ length }, () => SYMBOLS.charAt(Math.random() * SYMBOLS.length)).join('');
}
