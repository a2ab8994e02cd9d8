/**
 * Returns the last nine digits of a Saudi phone number. They are the same whether the number is written with +966,
 * 00966, 966, 0 or nothing before them. Returns `undefined` for any other text.
 */
export function nationalNumber(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)?([1-9]\d{8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}

/**
 * Returns the first digits of a Saudi mobile number that is still being typed, without its prefix. The text has to
 * start with the prefix +966, 00966, 966 or 0, followed by at least four digits. Returns `undefined` for any other
 * text.
 */
export function nationalPrefix(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)(5\d{3,8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}
