/** Formats a month or a day with two digits for the number of an invoice or a payment: 1 becomes "01". */
export function addNumberPadding(value: number): string {
  return `0${value}`.slice(-2);
}
