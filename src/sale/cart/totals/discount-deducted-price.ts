import { PrecisionMath } from '../../../core/money/precision-math';
import { getLineDiscount, getLinePromotionDiscount, type PricedLine } from './line-totals';

const { subtract, multiply } = PrecisionMath;

/**
 * Returns the price of all units on a line after the line's discount and promotion. Extras aren't included, because the
 * app shows them separately with their own amounts.
 */
export function getDiscountDeductedPrice(line: PricedLine): number {
  const deducted = subtract(getUndiscountedPrice(line), getLineDiscount(line));
  return subtract(deducted, getLinePromotionDiscount(line));
}

/**
 * Returns the price of all units on a line before the line's discount and promotion. If the line has a discount or a
 * promotion, the app shows this price struck through.
 */
export function getUndiscountedPrice({ price, quantity }: PricedLine): number {
  return multiply(price, quantity);
}
