/**
 * Patterns for the values of form fields. Always use them with `wholeValue`, because some patterns would also match if
 * only a part of the value is valid.
 */
export const ValidationPatterns = {
  numberOnly: '^[0-9]*$',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  vatNumber: '.{0,20}',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  price: '([0-9]*[.])?[0-9]+',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  phoneNumberNineDigit: '^5[0-9]{8}',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  phoneNumberTenDigit: '^0[0-9]{9}',
  /** A Saudi mobile number, with or without its country code or leading zero. */
  phoneNumber: '^(5[0-9]{8}$)|^(\\+9665[0-9]{8}$)|^(009665[0-9]{8}$)|^(05[0-9]{8}$)|^(9665[0-9]{8}$)',
  acceptfourNumber: '^[0-9]{4}$',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  acceptFiveNumber: '^[0-9]{5}$',
  email: '^[a-zA-Z0-9_\\+-]+(\\.[a-zA-Z0-9_\\+-]+)*@[a-zA-Z0-9-]+(\\.[a-zA-Z0-9-]+)*\\.[a-zA-Z]+$',
  /** @deprecated This app doesn't use it. Kept for other apps that share this code. */
  url: '[(http(s)?):\\/\\/(www\\.)?a-zA-Z0-9@:%._\\+~#=]{2,256}\\.[a-z]{2,6}\\b([-a-zA-Z0-9@:%_\\+.~#?&//=]*)',
  /**
   * At least six characters, including a lower-case letter, a capital letter, a digit and a special character.
   * @deprecated This app doesn't use it. Kept for other apps that share this code.
   */
  password: '^(?=.*[a-z])(?=.*[A-Z])(?=.*[0-9])(?=.*[$*.{}?"!@#%&/,><\':;|_~`^\\]\\[)(]).{6,}$',
} as const;

/** Returns a regular expression that matches only if the whole value fits the pattern. */
export function wholeValue(pattern: string): RegExp {
  return new RegExp((pattern.startsWith('^') ? '' : '^') + pattern + (pattern.endsWith('$') ? '' : '$'));
}
