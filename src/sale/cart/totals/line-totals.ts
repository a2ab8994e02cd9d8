import { TaxationType } from '../../../core/app-constants';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { PriceConfiguration, Tax } from '../../../core/settings/tax-service';
import type { RelatedVariant } from '../../../products/variant-types';
import { findStockRow, type SellingPoint } from '../../../products/stock/stock-availability';

const { add, subtract, multiply, divide } = PrecisionMath;

/** What the amounts of a line come from; goods that aren’t in the cart yet have it too. */
export interface PricedLine {
  readonly variant: RelatedVariant;
  readonly price: number;
  readonly quantity: number;
  readonly extras: readonly { readonly price: number; readonly quantity: number }[];
  /** of one unit */
  readonly discount?: number;
  readonly calculatedPromotionAmount?: number | '';
  readonly promotionQuantity?: number | '';
}

/** Amounts as the merchant sells: with tax when the prices include it. */
export interface LineTotals {
  readonly taxDetails: Tax | null;
  /** tax on what the line costs in the end */
  readonly totalTax: number;
  /** less the promotion, but not the line’s own discount */
  readonly totalPrice: number;
  readonly subtotalWithoutPromotion: number;
  /** the tax in, or on, that subtotal */
  readonly taxValueWithoutPromotionDiscount: number;
}

export function calculateLineTotals(
  line: PricedLine,
  taxes: readonly Tax[],
  priceConfiguration: PriceConfiguration,
  register: SellingPoint,
): LineTotals {
  const taxDetails = findTax(line.variant, taxes, register);
  const subtotalWithoutPromotion = getLineSubtotal(line);
  const totalPrice = getLineTotal(line);
  return {
    taxDetails,
    totalTax: calculateTaxValue(subtract(totalPrice, getLineDiscount(line)), taxDetails, priceConfiguration),
    totalPrice,
    subtotalWithoutPromotion,
    taxValueWithoutPromotionDiscount: calculateTaxValue(
      subtotalWithoutPromotion,
      taxDetails,
      priceConfiguration,
    ),
  };
}

/** The tax in an amount that includes it, or on one that doesn’t. */
export function calculateTaxValue(
  amount: number,
  tax: { readonly rate: number } | null | undefined,
  { sellTaxStatus }: PriceConfiguration,
): number {
  const rate = divide(tax?.rate, 100);
  const net = sellTaxStatus === TaxationType.INCLUSIVE ? divide(amount, add(1, rate)) : amount;
  return multiply(net, rate);
}

/** Only units that the promotion was granted for count, and a line can’t have more than it sells. */
export function getLinePromotionDiscount(line: PricedLine): number {
  const units = Math.min(Number(line.promotionQuantity ?? 0), line.quantity);
  return multiply(line.calculatedPromotionAmount, units);
}

/** The line’s own discount, which no line has beside a promotion. */
export function getLineDiscount({ discount = 0, quantity }: PricedLine): number {
  return multiply(discount, quantity);
}

/** Ids from older records may be texts. The record on the stock row serves until the taxes are known. */
export function findTax(variant: RelatedVariant, taxes: readonly Tax[], register: SellingPoint): Tax | null {
  const row = findStockRow(register, variant);
  return taxes.find(({ id }) => String(id) === String(row?.taxId)) ?? row?.Tax ?? null;
}

/** What the line costs before discounts other than its promotion. */
export function getLineTotal(line: PricedLine): number {
  return subtract(getLineSubtotal(line), getLinePromotionDiscount(line));
}

/** Price and extras, before anything comes off. */
function getLineSubtotal({ price, extras, quantity }: PricedLine): number {
  const ofUnit = extras.reduce((sum, extra) => add(sum, multiply(extra.price, extra.quantity)), price);
  return multiply(ofUnit, quantity);
}
