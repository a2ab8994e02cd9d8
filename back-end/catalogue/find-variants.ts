import type { Merchant, WeighedGoods } from '../state';
import type { Variant } from './goods';
import type { Catalogue } from './catalogue';

/** The first variants stocked at a location that fit a typed text. */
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
  // Some screens encode the text twice.
  const decoded = decode(query);
  return decoded === query ? [] : findVariants(catalogue, decoded, locationId, count);
}

/** The variant behind a scanned code, stocked at the location. */
export function scanVariant(merchant: Merchant, scanned: string, locationId: number): Variant | undefined {
  const { catalogue, weighedGoods } = merchant;
  const code = itemCodeOf(scanned, weighedGoods);
  const ids = [...catalogue.withBarCode(code), ...catalogue.withSku(code)];
  const found = ids.flatMap((id) => catalogue.variant(id) ?? []);
  return found.find(({ stock }) => stock.some((row) => row.locationId === locationId));
}

/** The scale prints starter, item code, weight or price, and perhaps a check digit into one barcode. */
function itemCodeOf(scanned: string, goods: WeighedGoods): string {
  if (goods.starter === '' || !scanned.startsWith(goods.starter)) return scanned;
  const valueDigits = (goods.lastDigits === 'Price' ? 3 : 2) + goods.decimalNumberDigits;
  const end = scanned.length - valueDigits - (goods.hasCheckDigit ? 1 : 0);
  return end > goods.starter.length ? scanned.slice(goods.starter.length, end) : scanned;
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
