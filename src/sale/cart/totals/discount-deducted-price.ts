import { PrecisionMath } from '../../../core/money/precision-math';
import { getLineDiscount, getLinePromotionDiscount, type PricedLine } from './line-totals';

const { subtract, multiply } = PrecisionMath;

/** The amount that stands on a line wherever it is listed. Its extras are listed with amounts of their own. */
export function getDiscountDeductedPrice(line: PricedLine): number {
  const deducted = subtract(getUndiscountedPrice(line), getLineDiscount(line));
  return subtract(deducted, getLinePromotionDiscount(line));
}

/** Struck through beside it, where the line has a discount or a promotion. */
export function getUndiscountedPrice({ price, quantity }: PricedLine): number {
  return multiply(price, quantity);
}
