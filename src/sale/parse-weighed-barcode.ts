import { PrecisionMath } from '../core/money/precision-math';
import type { WeightedProductConfiguration } from '../core/settings/pos-settings-service';

type ScaleConfiguration = WeightedProductConfiguration | null | undefined;

/** Returns the item code in the barcode of a scale's label. Any other code is returned unchanged. */
export function parseWeighedBarcode(configuration: ScaleConfiguration, code: string): string {
  return splitWeighedBarcode(configuration, code)?.itemCode ?? code;
}

/**
 * Returns the weight of a product from the barcode of a scale's label. If the label contains a price, calculates the
 * weight from it. Returns `undefined` for any other code.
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
 * Splits the barcode of a scale's label. The parts are a fixed prefix, the item code, the weight or price, and in some
 * shops a check digit. A code that is too short for a weight or price only has an item code.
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
