import { DiscountType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { CartLine } from '../cart-line';
import { getLineTotal } from './line-totals';
import type { Refusal } from '../checks/refusal';
import { type GeneralDiscount, noGeneralDiscount } from '../sale-cart';

interface DiscountedLines {
  /** the same list when there is no general discount */
  readonly lines: readonly CartLine[];
  readonly generalDiscount: GeneralDiscount;
  /** why the discount was dropped */
  readonly refusal?: Refusal;
}

/** Gives every line its share of the general discount, which takes the place of the line’s own. */
export function spreadGeneralDiscount(
  lines: readonly CartLine[],
  generalDiscount: GeneralDiscount,
): DiscountedLines {
  const { type, amount } = generalDiscount;
  if (amount === 0) return { lines, generalDiscount };

  const base = getDiscountBase(lines);
  const refusal = checkGeneralDiscount(generalDiscount, base);
  if (refusal) return { lines, generalDiscount: noGeneralDiscount, refusal };

  const share = Math.min(1, PrecisionMath.divide(amount, type === DiscountType.PERCENTAGE ? 100 : base));
  return {
    lines: lines.map((line) => ({
      ...setDiscountAside(line),
      discountPercentage: share,
      discountUpdated: true,
    })),
    generalDiscount,
  };
}

/** What a fixed general discount is measured on: the lines after their promotions, as the merchant sells. */
export function getDiscountBase(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => PrecisionMath.add(sum, getLineTotal(line)), 0);
}

/** The general discount as a fraction of every line. */
export function getDiscountShare(lines: readonly CartLine[]): number {
  return lines.find(({ discountUpdated }) => discountUpdated)?.discountPercentage ?? 0;
}

/** Why it can’t be given. */
export function checkGeneralDiscount({ type, amount }: GeneralDiscount, base: number): Refusal | undefined {
  if (!(amount >= 0)) return { reason: 'discountBelowZero' };
  if (type === DiscountType.PERCENTAGE) return amount > 100 ? { reason: 'discountAboveAll' } : undefined;
  return roundAmount(amount) > roundAmount(base) ? { reason: 'discountAboveTotal' } : undefined;
}

/** A line at its full price. */
export function withoutDiscount(line: CartLine): CartLine {
  return {
    ...line,
    discount: 0,
    discountPercentage: 0,
    discountUpdated: false,
    priceAfterDiscount: line.price,
    ownDiscount: undefined,
  };
}

/** At its full price for now: its own discount is kept for `withOwnDiscount`. */
export function setDiscountAside(line: CartLine): CartLine {
  const { discountPercentage, discount, priceAfterDiscount } = line;
  const own = hasOwnDiscount(line) ? { discountPercentage, discount, priceAfterDiscount } : undefined;
  return { ...withoutDiscount(line), ownDiscount: line.ownDiscount ?? own };
}

/** As the cashier left it, whatever counts in the place of its own discount. */
export function withOwnDiscount(line: CartLine): CartLine {
  if (!line.ownDiscount && !line.discountUpdated) return line;
  return { ...withoutDiscount(line), ...line.ownDiscount };
}

/** One that counts. */
export function hasOwnDiscount({ discountPercentage, discountUpdated }: CartLine): boolean {
  return discountPercentage > 0 && !discountUpdated;
}
