/** Returns a month or day with two digits, as document numbers need it: 1 gives "01". */
export function addNumberPadding(value: number): string {
  return `0${value}`.slice(-2);
}
