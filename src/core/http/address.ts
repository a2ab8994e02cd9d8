/** An address with values in it, each encoded: address`/api/registers/${id}/open`. */
export function address(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map(encodeURIComponent));
}
