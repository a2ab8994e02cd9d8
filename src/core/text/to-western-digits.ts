/**
 * Replaces Arabic digits and the Arabic decimal separator, which Arabic keyboards type, with the Western characters.
 */
export function toWesternDigits(typed: string): string {
  return typed.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf)).replaceAll('٫', '.');
}
