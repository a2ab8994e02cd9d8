import { PrecisionMath } from '../../../core/money/precision-math';
import { getLineDiscount, getLinePromotionDiscount, type PricedLine } from './line-totals';

const { subtract, multiply } = PrecisionMath;

/**
 * Returns the amount of a line after its discount and promotion, as lists on the screen show it. Extras aren't
 * included, because these lists show them with their own amounts.
 */
export function getDiscountDeductedPrice(line: PricedLine): number {
  const deducted = subtract(getUndiscountedPrice(line), getLineDiscount(line));
  return subtract(deducted, getLinePromotionDiscount(line));
}

/**
 * Returns the amount of a line before its discount and promotion. If the line has one of these, lists show this amount
 * struck through.
 */
export function getUndiscountedPrice({ price, quantity }: PricedLine): number {
  return multiply(price, quantity);
}
