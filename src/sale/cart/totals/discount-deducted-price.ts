import { PrecisionMath } from '../../../core/money/precision-math';
import { getLineDiscount, getLinePromotionDiscount, type PricedLine } from './line-totals';

const { subtract, multiply } = PrecisionMath;

/**
 * Returns the amount that lists show for a line, after its discount and promotion. Extras aren't included, because
 * lists show them with their own amounts.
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
