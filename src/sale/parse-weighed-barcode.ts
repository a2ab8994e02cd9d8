import type { WeightedProductConfiguration } from '../core/settings/pos-settings-service';

/**
 * The item code in a scale's barcode: starter, item code, value, and perhaps a check digit. Any other
 * code comes back as it is.
 */
export function parseWeighedBarcode(
  configuration: WeightedProductConfiguration | null | undefined,
  code: string,
): string {
  const { starter, hasCheckDigit, lastDigits, decimalNumberDigits } = configuration ?? {};
  const prefix = String(starter ?? '');
  if (!prefix || !code.startsWith(prefix)) return code;

  const body = hasCheckDigit ? code.slice(0, -1) : code;
  const valueLength = (lastDigits === 'Price' ? 3 : 2) + (decimalNumberDigits ?? 0);
  return body.length > prefix.length + valueLength
    ? body.slice(prefix.length, body.length - valueLength)
    : body;
}
