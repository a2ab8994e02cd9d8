/** Two digits for the month or day of a document number: 1 gives "01". */
export function addNumberPadding(value: number): string {
  return `0${value}`.slice(-2);
}
