/** Builds a URL and encodes each value in it, for example: address`/api/registers/${id}/open`. */
export function address(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: parts }, ...values.map(encodeURIComponent));
}
