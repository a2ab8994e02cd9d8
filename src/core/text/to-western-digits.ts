/** An Arabic keyboard has digits and a decimal sign of its own; amounts are kept with the Western ones. */
export function toWesternDigits(typed: string): string {
  return typed.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf)).replaceAll('٫', '.');
}
