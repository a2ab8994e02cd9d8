/**
 * Returns the nine digits that all spellings of a Saudi phone number share. They may follow +966, 00966, 966 or 0.
 * Returns `undefined` for any other text.
 */
export function nationalNumber(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)?([1-9]\d{8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}

/**
 * Returns the beginning of these digits for a mobile number that is still being typed. The text has to start with +966,
 * 00966, 966 or 0, followed by at least four digits.
 */
export function nationalPrefix(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)(5\d{3,8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}
