import { TrackType, VariantType } from '../../core/app-constants';
import type { ProductVariant } from '../../offline/catalogue/variant-types';
import type { CartLine } from '../cart/cart-line';
import type { CartRules, SaleCart } from '../cart/sale-cart';
import { checkStock } from '../cart/sale-checks';
import { getAvailableQuantity, getCompositeAvailableQuantity } from '../stock-availability';

/** How many units or packs there are for a line, when it has more than that; other lines may sell the same. */
export function findShortStock(
  line: CartLine,
  { lines }: Pick<SaleCart, 'lines'>,
  rules: CartRules,
): number | undefined {
  const { variant, quantity } = line;
  // Serial numbers are their own stock.
  if (variant.trackType === TrackType.SERIAL) return undefined;
  const inOtherLines = lines
    .filter((other) => other.variant.id === variant.id && other.cartToken !== line.cartToken)
    .reduce((sum, other) => sum + other.quantity, 0);
  if (!checkStock(variant, inOtherLines + quantity, rules)) return undefined;
  return Math.max(0, countAvailable(variant, rules) - inOtherLines);
}

function countAvailable(variant: ProductVariant, { register }: CartRules): number {
  if (variant.type === VariantType.Composite) return getCompositeAvailableQuantity(register, variant);
  const available = getAvailableQuantity(register, variant);
  return variant.trackType ? Math.floor(available / unitsPerPack(variant)) : available;
}

/** 1 for everything that isn't a pack. */
export function unitsPerPack({ type, VariantToPackages: packs }: ProductVariant): number {
  return (type === VariantType.Package && packs?.[0]?.rate) || 1;
}
