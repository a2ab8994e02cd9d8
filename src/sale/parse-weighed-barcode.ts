import { PrecisionMath } from '../core/money/precision-math';
import type { WeightedProductConfiguration } from '../core/settings/pos-settings-service';

type ScaleConfiguration = WeightedProductConfiguration | null | undefined;

/** The item code in a scale's barcode. Any other code comes back as it is. */
export function parseWeighedBarcode(configuration: ScaleConfiguration, code: string): string {
  return splitWeighedBarcode(configuration, code)?.itemCode ?? code;
}

/** How much a scale has weighed; a price on its label tells it too. Undefined for any other code. */
export function weighedQuantity(
  configuration: ScaleConfiguration,
  code: string,
  unitPrice: number,
): number | undefined {
  const value = splitWeighedBarcode(configuration, code)?.value;
  if (value === undefined || configuration?.lastDigits !== 'Price') return value;
  return unitPrice > 0 ? PrecisionMath.divide(value, unitPrice) : undefined;
}

/** Starter, item code, value, and perhaps a check digit. A code too short for a value has none. */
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
