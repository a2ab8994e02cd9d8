import { SellType } from '../../../core/app-constants';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { VariantTrack } from '../../../products/variant-types';
import { generateRandomCode } from '../../generate-random-code';
import type { CartLine } from '../cart-line';
import type { Refusal } from '../checks/refusal';
import { checkIsOffered, checkPrice, checkStock } from '../checks/sale-checks';
import { noPromotion } from '../promotions/line-promotion';
import type { CartRules, SaleCart } from '../sale-cart';
import type { SellItem } from './sell-item';
import { serialsInCart, serialsOf, withSerials } from './serial-numbers';

/**
 * Creates the cart lines for several items that are added together, such as the products of a quotation. The lines have
 * the same order as the items. If an item can't be sold, it gets no line, and the result has the reason in `refusals`.
 */
export function createLines(
  items: readonly SellItem[],
  priceMode: SellType,
  rules: CartRules,
): { readonly lines: readonly CartLine[]; readonly refusals: ReadonlyMap<SellItem, Refusal> } {
  const refusals = new Map<SellItem, Refusal>();
  let lines: readonly CartLine[] = [];
  for (const item of items) {
    const added = addItem({ lines, priceMode }, item, rules);
    if ('reason' in added) refusals.set(item, added);
    else lines = added;
  }
  return { lines: lines.toReversed(), refusals };
}

/**
 * Adds an item to the cart lines and returns the new list of lines. If the variant already has a line, the quantity of
 * this line increases. Otherwise, a new line is added at the top. If the item can't be sold, returns the reason instead
 * of the lines.
 */
export function addItem(
  { lines, priceMode }: Pick<SaleCart, 'lines' | 'priceMode'>,
  item: SellItem,
  rules: CartRules,
): readonly CartLine[] | Refusal {
  const { variant, quantity, extras } = item;
  if (!(quantity > 0)) return { reason: 'quantityNotPositive' };
  const serials = serialsOf(variant, rules.register);
  const taken = serialsInCart(lines, variant.productId, rules.register);
  if (serials.some(({ trackNo, quantity }) => quantity <= 0 || taken.has(trackNo)))
    return { reason: 'serialNotAvailable' };

  // Compare the IDs of the variants instead of their SKUs, because a six-pack can have the same SKU as a single bottle.
  // An item with extras always gets a new line.
  const existing = lines.find((line) => line.variant.id === variant.id && line.extras.length === 0);
  if (existing && extras.length === 0) {
    return (
      checkStock(item, lines, rules) ??
      lines.map((line) => (line === existing ? mergeItem(line, item, serials, rules) : line))
    );
  }
  const line = newLine(item, priceMode, unusedToken(lines));
  return (
    checkIsOffered(item, rules.register) ??
    checkStock(item, lines, rules) ??
    checkPrice(variant, line.price, rules) ?? [line, ...lines]
  );
}

/** Adds the quantity and the serial numbers of the item to an existing line, which keeps its price and discount. */
function mergeItem(
  line: CartLine,
  item: SellItem,
  serials: readonly VariantTrack[],
  { register }: CartRules,
): CartLine {
  const variant = serials.length
    ? withSerials(line.variant, [...serialsOf(line.variant, register), ...serials], register)
    : line.variant;
  return { ...line, variant, quantity: PrecisionMath.add(line.quantity, item.quantity) };
}

function newLine(item: SellItem, priceMode: SellType, cartToken: string): CartLine {
  const { variant, retailPrice, wholeSalePrice } = item;
  const price = priceMode === SellType.Retail ? retailPrice : wholeSalePrice;
  return {
    ...noPromotion,
    cartToken,
    key: cartToken,
    variant,
    sku: item.sku,
    name: variant.name,
    image: variant.Files?.[0]?.link ?? variant.Product?.Files?.[0]?.link ?? null,
    quantity: item.quantity,
    price,
    actualCost: item.actualCost ?? price,
    discountPercentage: 0,
    discountUpdated: false,
    discount: 0,
    priceAfterDiscount: price,
    retailPrice,
    wholeSalePrice,
    retailPriceAfterDiscount: retailPrice,
    extras: item.extras,
    ecards: variant.Ecards ?? [],
    tax: 0,
    taxDetails: null,
    hasPromotion: variant.promotion ?? false,
    generalDiscountPercentage: 0,
    varientFlag: false,
    expand: false,
  };
}

function unusedToken(lines: readonly CartLine[]): string {
  const used = new Set(lines.map(({ cartToken }) => cartToken));
  let token: string;
  do token = generateRandomCode();
  while (used.has(token));
  return token;
}
