/** What the fields of input forms accept. Hand them to a form with `wholeValue`. */
export const ValidationPatterns = {
  numberOnly: '^[0-9]*$',
  vatNumber: '.{0,20}',
  price: '([0-9]*[.])?[0-9]+',
  phoneNumberNineDigit: '^5[0-9]{8}',
  phoneNumberTenDigit: '^0[0-9]{9}',
  /** a Saudi mobile number, with or without one of its prefixes */
  phoneNumber: '^(5[0-9]{8}$)|^(\\+9665[0-9]{8}$)|^(009665[0-9]{8}$)|^(05[0-9]{8}$)|^(9665[0-9]{8}$)',
  acceptfourNumber: '^[0-9]{4}$',
  acceptFiveNumber: '^[0-9]{5}$',
  email: '^[a-zA-Z0-9_\\+-]+(\\.[a-zA-Z0-9_\\+-]+)*@[a-zA-Z0-9-]+(\\.[a-zA-Z0-9-]+)*\\.[a-zA-Z]+$',
  url: '[(http(s)?):\\/\\/(www\\.)?a-zA-Z0-9@:%._\\+~#=]{2,256}\\.[a-z]{2,6}\\b([-a-zA-Z0-9@:%_\\+.~#?&//=]*)',
  /** six characters or more, among them a small and a capital letter, a digit and a sign */
  password: '^(?=.*[a-z])(?=.*[A-Z])(?=.*[0-9])(?=.*[$*.{}?"!@#%&/,><\':;|_~`^\\]\\[)(]).{6,}$',
} as const;

/** A pattern that a field's value has to match from its first character to its last. */
export function wholeValue(pattern: string): RegExp {
  return new RegExp((pattern.startsWith('^') ? '' : '^') + pattern + (pattern.endsWith('$') ? '' : '$'));
}
