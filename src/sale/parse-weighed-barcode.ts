import { PrecisionMath } from '../core/money/precision-math';
import type { WeightedProductConfiguration } from '../core/settings/pos-settings-service';

type ScaleConfiguration = WeightedProductConfiguration | null | undefined;

/** Returns the item code from a barcode that a weighing scale has printed. Any other barcode is returned unchanged. */
export function parseWeighedBarcode(configuration: ScaleConfiguration, code: string): string {
  return splitWeighedBarcode(configuration, code)?.itemCode ?? code;
}

/**
 * Returns the weight of a product from a barcode that a weighing scale has printed. If the barcode contains a price
 * instead, the weight is calculated from this price. Returns `undefined` for any other barcode.
 */
export function weighedQuantity(
  configuration: ScaleConfiguration,
  code: string,
  unitPrice: number,
): number | undefined {
  const value = splitWeighedBarcode(configuration, code)?.value;
  if (value === undefined || configuration?.lastDigits !== 'Price') return value;
  return unitPrice > 0 ? PrecisionMath.divide(value, unitPrice) : undefined;
}

/**
 * Splits a barcode that a weighing scale has printed. For example, 2123456012347 consists of the prefix 2, the item
 * code 123456, the weight 01234 (1.234 kg) and the check digit 7. Some scales print a price instead of the weight, or
 * no check digit. A weight has 2 digits before the decimal point, and a price has 3.
 *
 * If the barcode is too short to contain a weight or a price, `itemCode` is the whole barcode without the check digit.
 */
function splitWeighedBarcode(
  configuration: ScaleConfiguration,
  code: string,
): { readonly itemCode: string; readonly value?: number } | undefined {
  const { starter, hasCheckDigit, lastDigits, decimalNumberDigits } = configuration ?? {};
  const prefix = String(starter ?? '');
  if (!prefix || !code.startsWith(prefix)) return undefined;

  const body = hasCheckDigit ? code.slice(0, -1) : code;
  const decimals = decimalNumberDigits ?? 0;
  const valueStart = body.length - (lastDigits === 'Price' ? 3 : 2) - decimals;
  if (valueStart <= prefix.length) return { itemCode: body };
  return {
    itemCode: body.slice(prefix.length, valueStart),
    value: PrecisionMath.divide(body.slice(valueStart), 10 ** decimals),
  };
}
