/** Removes a prefix such as +966 from a Saudi phone number. Returns `undefined` if the text isn't a complete number. */
export function nationalNumber(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)?([1-9]\d{8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}

/**
 * Removes the prefix from a Saudi mobile number that the user is still typing. For example, "+966 50 12" becomes
 * "5012".
 */
export function nationalPrefix(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)(5\d{3,8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}
