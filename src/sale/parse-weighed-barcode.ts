import { PrecisionMath } from '../core/money/precision-math';
import type { WeightedProductConfiguration } from '../core/settings/pos-settings-service';

type ScaleConfiguration = WeightedProductConfiguration | null | undefined;

/** Returns the item code from a barcode that a weighing scale has printed. Any other barcode is returned unchanged. */
export function parseWeighedBarcode(configuration: ScaleConfiguration, code: string): string {
  return splitWeighedBarcode(configuration, code)?.itemCode ?? code;
}

/**
 * Returns the weight from a barcode that a weighing scale has printed, or `undefined` for any other barcode. If the
 * barcode contains a price, the weight is calculated from this price.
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
 * Splits a barcode that a weighing scale has printed. In 2123456012347, 2 is the prefix, 123456 is the item code, 01234
 * is the weight (1.234 kg), and 7 is the check digit.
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
  // A price has 3 digits before the decimal point, and a weight has 2.
  const valueStart = body.length - (lastDigits === 'Price' ? 3 : 2) - decimals;
  // The barcode is too short to contain a weight or a price.
  if (valueStart <= prefix.length) return { itemCode: body };
  return {
    itemCode: body.slice(prefix.length, valueStart),
    value: PrecisionMath.divide(body.slice(valueStart), 10 ** decimals),
  };
}
