/** Converts Arabic digits and the Arabic decimal separator to Western ones, for example "٣٫٥" to "3.5". */
export function toWesternDigits(typed: string): string {
  return typed.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf)).replaceAll('٫', '.');
}
