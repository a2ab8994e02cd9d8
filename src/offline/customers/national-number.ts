/** The part of a whole Saudi phone number that all its spellings share: they begin with +966, 00966, 966, 0 or nothing. */
export function nationalNumber(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)?([1-9]\d{8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}

/** The same of a mobile number that is still being typed, or of which no more is known. */
export function nationalStart(typed: string): string | undefined {
  return /^(?:\+966|00966|966|0)(5\d{3,8})$/.exec(typed.replace(/[\s-]/g, ''))?.[1];
}
