import type { Merchant, WeighedProducts } from '../state';
import type { Catalogue } from './catalogue';
import type { Variant } from './catalogue-types';

export function findVariants(
  catalogue: Catalogue,
  query: string,
  locationId: number,
  count: number,
): readonly Variant[] {
  const found: Variant[] = [];
  for (const id of catalogue.containing(query)) {
    if (found.length >= count) break;
    const variant = catalogue.variant(id);
    if (variant?.stock.some((row) => row.locationId === locationId)) found.push(variant);
  }
  if (found.length > 0) return found;
  // Nothing was found. The search text may have been URL-encoded twice, so decode it once more and search again.
  const decoded = decode(query);
  return decoded === query ? [] : findVariants(catalogue, decoded, locationId, count);
}

/**
 * Finds the variant for a scanned barcode or SKU. Returns `undefined` if the location sells no variant with this code.
 */
export function scanVariant(merchant: Merchant, scanned: string, locationId: number): Variant | undefined {
  const { catalogue, weighedProducts } = merchant;
  const code = itemCodeOf(scanned, weighedProducts);
  const ids = [...catalogue.withBarCode(code), ...catalogue.withSku(code)];
  const found = ids.flatMap((id) => catalogue.variant(id) ?? []);
  return found.find(({ stock }) => stock.some((row) => row.locationId === locationId));
}

/**
 * Extracts the item code from a barcode that a weighing scale has printed. Such a barcode starts with a fixed prefix
 * (`starter`), followed by the item code and the weight or price. Other barcodes are returned unchanged.
 */
function itemCodeOf(scanned: string, weighed: WeighedProducts): string {
  if (weighed.starter === '' || !scanned.startsWith(weighed.starter)) return scanned;
  const valueDigits = (weighed.lastDigits === 'Price' ? 3 : 2) + weighed.decimalNumberDigits;
  const end = scanned.length - valueDigits - (weighed.hasCheckDigit ? 1 : 0);
  return end > weighed.starter.length ? scanned.slice(weighed.starter.length, end) : scanned;
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
