/**
 * Writes a month or a day with two digits, for example 1 as "01". The numbers of invoices and payments contain the date
 * in this form.
 */
export function addNumberPadding(value: number): string {
  return `0${value}`.slice(-2);
}
