/**
 * Removes the prefix (+966, 00966, 966 or 0) from a Saudi phone number, if there is one, and returns the other nine
 * digits. Returns `undefined` if the string isn't a complete Saudi phone number.
 */
export function nationalNumber(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)?([1-9]\d{8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}

/**
 * Removes the prefix (+966, 00966, 966 or 0) from a Saudi mobile number that the user is still typing. For example,
 * "+966 50 12" becomes "5012". Returns `undefined` if there is no prefix, or if fewer than four digits follow it.
 */
export function nationalPrefix(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)(5\d{3,8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}
