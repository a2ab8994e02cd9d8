const SYMBOLS = '0123456ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** Tells the lines of a cart apart; not a secret. */
export function generateRandomCode(length = 8): string {
  return Array.from({ length }, () => SYMBOLS.charAt(Math.random() * SYMBOLS.length)).join('');
}
