import { DiscountType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { CartLine } from '../cart-line';
import type { Refusal } from '../checks/refusal';
import { type GeneralDiscount, noGeneralDiscount } from '../sale-cart';
import { getLineTotal } from './line-totals';

interface DiscountedLines {
  /**
   * The cart lines, each with its share of the discount on the whole cart. If there is no such discount, these are the
   * unchanged lines.
   */
  readonly lines: readonly CartLine[];
  readonly generalDiscount: GeneralDiscount;
  /** The reason why the discount isn't allowed. If this field is set, the discount isn't applied. */
  readonly refusal?: Refusal;
}

/**
 * Applies the discount on the whole cart by giving each line a share of it. The share replaces the discount that the
 * cashier gave on the line.
 */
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
      ...suspendOwnDiscount(line),
      discountPercentage: share,
      discountUpdated: true,
    })),
    generalDiscount,
  };
}

/**
 * Returns the total price of all lines after their promotions, but before any discount. A fixed discount on the whole
 * cart can't be higher than this total. The merchant's settings decide whether the total includes tax.
 */
export function getDiscountBase(lines: readonly CartLine[]): number {
  return lines.reduce((sum, line) => PrecisionMath.add(sum, getLineTotal(line)), 0);
}

/**
 * Returns the discount on the whole cart as a fraction, such as 0.1 for 10 %. While this discount applies, each line
 * has the fraction in `discountPercentage`, and `discountUpdated` is `true`.
 */
export function getDiscountShare(lines: readonly CartLine[]): number {
  return lines.find(({ discountUpdated }) => discountUpdated)?.discountPercentage ?? 0;
}

/**
 * Returns the reason why a discount on the whole cart isn't allowed, or `undefined` if the discount is allowed. `base`
 * is the price of the cart before the discount.
 */
export function checkGeneralDiscount({ type, amount }: GeneralDiscount, base: number): Refusal | undefined {
  if (!(amount >= 0)) return { reason: 'discountBelowZero' };
  if (type === DiscountType.PERCENTAGE) return amount > 100 ? { reason: 'discountAboveAll' } : undefined;
  return roundAmount(amount) > roundAmount(base) ? { reason: 'discountAboveTotal' } : undefined;
}

/** Removes every discount from a line, but not its promotion. */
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

/**
 * Removes the discount from a line. If the cashier gave this discount on the line itself, it is kept in `ownDiscount`,
 * so that `withOwnDiscount` can restore it.
 */
export function suspendOwnDiscount(line: CartLine): CartLine {
  const { discountPercentage, discount, priceAfterDiscount } = line;
  const own = hasOwnDiscount(line) ? { discountPercentage, discount, priceAfterDiscount } : undefined;
  return { ...withoutDiscount(line), ownDiscount: line.ownDiscount ?? own };
}

/**
 * Restores the discount that the cashier entered for this line, in case a promotion or the discount on the whole cart
 * has replaced it. The app does this before each calculation of the cart, and then decides again which discount
 * applies.
 */
export function withOwnDiscount(line: CartLine): CartLine {
  if (!line.ownDiscount && !line.discountUpdated) return line;
  return { ...withoutDiscount(line), ...line.ownDiscount };
}

/**
 * Whether the discount that the cashier gave on this line applies at the moment. If `discountUpdated` is `true`, the
 * discount on the whole cart applies instead.
 */
export function hasOwnDiscount({ discountPercentage, discountUpdated }: CartLine): boolean {
  return discountPercentage > 0 && !discountUpdated;
}
