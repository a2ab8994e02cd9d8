import { DiscountType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath } from '../../core/money/precision-math';
import type { CartLine } from './cart-line';
import { getLineTotal } from './line-totals';
import type { Refusal } from './refusal';
import type { GeneralDiscount } from './sale-cart';

/** What a fixed general discount is measured on: the lines after their promotions, as the merchant sells. */
export function getDiscountBase(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => PrecisionMath.add(sum, getLineTotal(line)), 0);
}

/** Why a general discount can’t be given on lines that come to `base`. */
export function checkGeneralDiscount({ type, amount }: GeneralDiscount, base: number): Refusal | undefined {
  if (!(amount >= 0)) return { reason: 'discountBelowZero' };
  if (type === DiscountType.PERCENTAGE) return amount > 100 ? { reason: 'discountAboveAll' } : undefined;
  return roundAmount(amount) > roundAmount(base) ? { reason: 'discountAboveTotal' } : undefined;
}

/** The general discount as a fraction of every line. */
export function getDiscountShare({ type, amount }: GeneralDiscount, base: number): number {
  if (!(amount > 0)) return 0;
  if (type === DiscountType.PERCENTAGE) return PrecisionMath.divide(amount, 100);
  return base > 0 ? Math.min(1, PrecisionMath.divide(amount, base)) : 0;
}

/** Takes the place of the line’s own discount. */
export function withDiscountShare(line: CartLine, share: number): CartLine {
  return { ...withoutDiscount(line), discountPercentage: share, discountUpdated: true };
}

/** The line’s own discount stays. */
export function withoutDiscountShare(line: CartLine): CartLine {
  return line.discountUpdated ? { ...line, discountPercentage: 0, discountUpdated: false } : line;
}

/** A line at its full price. */
export function withoutDiscount(line: CartLine): CartLine {
  return {
    ...line,
    discount: 0,
    discountPercentage: 0,
    discountUpdated: false,
    priceAfterDiscount: line.price,
  };
}
