import { SellType, TaxationType } from '../../core/app-constants';
import { PrecisionMath } from '../../core/money/precision-math';
import { withoutTax } from '../../products/unit-price';
import type { CartLine, ExtraEntry } from '../../sale/cart/cart-line';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { getDiscountShare } from '../../sale/cart/totals/general-discount';
import { calculateTaxValue, getLinePromotionDiscount } from '../../sale/cart/totals/line-totals';
import type {
  QuotationLinePromotion,
  QuotationTaxEntry,
  VariantToQuotation,
  VariantToQuotationToExtra,
} from '../quotation';

const { add, subtract, multiply, divide } = PrecisionMath;

type QuotedCart = Pick<CartSnapshot, 'lines' | 'priceMode' | 'rules'>;

/**
 * Returns the discount on one unit, including promotions. This is an average, because a promotion may apply to only
 * some units of the line.
 */
export function getUnitDiscount(line: CartLine): number {
  return add(line.discount, divide(getLinePromotionDiscount(line), line.quantity));
}

/**
 * Returns the price of one unit after its discount or promotion. The merchant's price settings decide whether this
 * price includes tax.
 */
export function getPrice(line: CartLine): number {
  return subtract(line.price, getUnitDiscount(line));
}

/** Returns the tax on a line. If there is a discount on the whole cart, the tax is reduced by the same percentage. */
export function getLineTaxEntry(line: CartLine): QuotationTaxEntry {
  const { name, code, rate } = line.taxDetails ?? {};
  return { name, code, rate, value: multiply(line.tax, subtract(1, getDiscountShare([line]))) };
}

/**
 * Converts a cart line to a line of a quotation. In the new line, the price doesn't include the extras, but `tax`
 * includes the tax on the extras.
 */
export function quoteLine(line: CartLine, { lines, priceMode, rules }: QuotedCart): VariantToQuotation {
  const { quantity, taxDetails } = line;
  const isInclusive = rules.priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  const net = (amount: number) => (isInclusive ? withoutTax(amount, taxDetails?.rate) : amount);

  const extras = line.extras
    .filter((extra) => extra.quantity > 0)
    .map((extra) => quoteExtra(extra, line, rules.priceConfiguration));
  const priceTaxExclusive = net(getPrice(line));
  const taxEntry = getLineTaxEntry(line);
  const tax = divide(taxEntry.value, quantity);
  // If the merchant's prices include tax, the `totalPrice` of each extra contains the tax on the extra. So leave this
  // tax out of the line's total price. Otherwise, the quotation would count the tax on the extras twice.
  const taxOfPrice = isInclusive ? subtract(tax, getExtrasTax(extras)) : tax;

  const promotion = priceMode === SellType.Retail ? findPromotion(line, lines) : undefined;
  const promotionEntry: QuotationLinePromotion = {
    ...(promotion && {
      promotionId: promotion.id,
      name: promotion.name,
      discountType: promotion.discountType,
      amount: promotion.amount,
      itemIds: promotion.itemIds,
      isAll: promotion.isAll,
      itemType: promotion.itemType,
      type: promotion.type,
    }),
    discountApplied: net(getLinePromotionDiscount(line)),
    ...(promotion && { startDate: promotion.startDate, endDate: promotion.endDate }),
  };
  return {
    productVariantId: line.variant.id,
    quantity,
    priceTaxExclusive,
    discount: getUnitDiscount(line),
    totalTaxExclusive: multiply(priceTaxExclusive, quantity),
    tax,
    totalPriceTaxInclusive: multiply(add(priceTaxExclusive, taxOfPrice), quantity),
    taxJson: JSON.stringify(taxEntry),
    promotionsJson: JSON.stringify(promotionEntry),
    VariantToQuotationToExtras: extras,
  };
}

/** Returns the tax on the extras that come with one unit of the product. */
export function getExtrasTax(extras: readonly VariantToQuotationToExtra[]): number {
  return extras.reduce((sum, { tax, quantity }) => add(sum, multiply(tax, quantity)), 0);
}

/**
 * Converts an extra in the cart to an extra in the quotation. The tax rate of the product also applies to its extras.
 */
function quoteExtra(
  { id, name, price, quantity }: ExtraEntry,
  { taxDetails }: CartLine,
  priceConfiguration: QuotedCart['rules']['priceConfiguration'],
): VariantToQuotationToExtra {
  const tax = calculateTaxValue(price, taxDetails, priceConfiguration);
  const isInclusive = priceConfiguration.sellTaxStatus === TaxationType.INCLUSIVE;
  return {
    extraId: id,
    name,
    quantity,
    priceTaxExclusive: isInclusive ? subtract(price, tax) : price,
    price,
    tax,
    totalPrice: multiply(price, quantity),
  };
}

/**
 * Returns the promotion that reduces the price of a line. This promotion may belong to another product in the cart. For
 * example, a coffee may be cheaper because of a promotion on the cake in the same cart.
 *
 * If no promotion reduces the price, for example because the cart contains too few units, returns the promotion of the
 * line's own product. The quotation then contains this promotion with a discount of 0.
 */
function findPromotion({ promotionId, variant }: CartLine, lines: readonly CartLine[]) {
  const granting = lines.find((line) => promotionId !== '' && line.variant.promotion?.id === promotionId);
  return (granting?.variant ?? variant).promotion;
}
