import { TaxationType } from '../../../core/app-constants';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { PriceConfiguration, Tax } from '../../../core/settings/tax-service';
import { findStockRow, type SellingPoint } from '../../../products/stock/stock-availability';
import type { RelatedVariant } from '../../../products/variant-types';

const { add, subtract, multiply, divide } = PrecisionMath;

/** The fields of a cart line that are needed to calculate its amounts. */
export interface PricedLine {
  readonly variant: RelatedVariant;
  readonly price: number;
  readonly quantity: number;
  readonly extras: readonly { readonly price: number; readonly quantity: number }[];
  /** The amount of money that the discount on this line takes off one unit. */
  readonly discount?: number;
  readonly calculatedPromotionAmount?: number | '';
  readonly promotionQuantity?: number | '';
}

/** The price and the tax of a line. The merchant's settings decide whether the price includes the tax. */
export interface LineTotals {
  readonly taxDetails: Tax | null;
  /**
   * The tax on the line. It is calculated after subtracting the line's own promotion and discount, but before
   * subtracting the discount on the whole cart.
   */
  readonly totalTax: number;
  /** The price of the line after its promotion, but before any discount that the cashier gives. */
  readonly totalPrice: number;
  readonly subtotalWithoutPromotion: number;
  /**
   * The tax on `subtotalWithoutPromotion`. If the merchant's prices include tax, the subtotal already contains this
   * amount.
   */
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

/**
 * Returns the tax on an amount. If the merchant's prices include tax, this is the tax that the amount already contains.
 * Otherwise, it is the tax that has to be added.
 */
export function calculateTaxValue(
  amount: number,
  tax: { readonly rate: number } | null | undefined,
  { sellTaxStatus }: PriceConfiguration,
): number {
  const rate = divide(tax?.rate, 100);
  const net = sellTaxStatus === TaxationType.INCLUSIVE ? divide(amount, add(1, rate)) : amount;
  return multiply(net, rate);
}

/**
 * Returns the amount that the promotion takes off the whole line. The promotion applies to only `promotionQuantity`
 * units, or to none if this field is missing.
 */
export function getLinePromotionDiscount(line: PricedLine): number {
  const units = Math.min(Number(line.promotionQuantity ?? 0), line.quantity);
  return multiply(line.calculatedPromotionAmount, units);
}

/**
 * Returns the line's own discount for all its units together. `discount` is the discount per unit. It is 0 while a
 * promotion or the discount on the whole cart replaces the line's own discount.
 */
export function getLineDiscount({ discount = 0, quantity }: PricedLine): number {
  return multiply(discount, quantity);
}

/**
 * Returns the tax of a variant. Until the merchant's taxes are loaded, this is the tax that was loaded together with
 * the variant. The tax IDs are compared as strings, because some older data has strings instead of numbers.
 */
export function findTax(variant: RelatedVariant, taxes: readonly Tax[], register: SellingPoint): Tax | null {
  const row = findStockRow(register, variant);
  return taxes.find(({ id }) => String(id) === String(row?.taxId)) ?? row?.Tax ?? null;
}

/** Returns the price of a line, including its extras, after its promotion but before any discount. */
export function getLineTotal(line: PricedLine): number {
  return subtract(getLineSubtotal(line), getLinePromotionDiscount(line));
}

/** Returns the price of a line, including its extras, before its promotion and any discount. */
function getLineSubtotal({ price, extras, quantity }: PricedLine): number {
  const ofUnit = extras.reduce((sum, extra) => add(sum, multiply(extra.price, extra.quantity)), price);
  return multiply(ofUnit, quantity);
}
