import type { Operand } from '../../pos-core/calculation/calculation-service';
import { isFixedAmount } from '../../pos-core/promotion/is-fixed-amount';
import { costCalculator } from '../cost-calculator';

/* The app and the back end both use these functions, so that they calculate the same prices and stock. */

/** Removes the tax from a price that includes it. `rate` is in percent. */
export function withoutTax(price: Operand, rate: Operand): number {
  return costCalculator.divide(price, costCalculator.add(1, costCalculator.divide(rate, 100)));
}

export interface UnitDiscount {
  readonly discountType?: string | null;
  /** The discount on one unit: an amount of money if `discountType` is "fixed" or "amount", otherwise a percentage. */
  readonly amount?: number | string | null;
}

/** Returns the price of one unit after a promotion, but at least 0. */
export function priceAfterPromotion(price: Operand, { discountType, amount }: UnitDiscount): number {
  const cut = Number(amount ?? 0);
  const left = isFixedAmount(discountType)
    ? costCalculator.subtract(price, cut)
    : costCalculator.multiply(costCalculator.subtract(1, costCalculator.divide(cut, 100)), price);
  return Math.max(0, left);
}

/**
 * Adds up the quantities of serial numbers or batches. An oversold batch has a negative quantity. It counts as 0, so
 * that it doesn't reduce the stock of the other batches.
 */
export function trackedQuantity(tracks: readonly { readonly quantity: number }[]): number {
  return tracks.reduce((total, { quantity }) => costCalculator.add(total, Math.max(0, quantity)), 0);
}

/**
 * Returns the price of all parts of one composite product, such as a gift basket. `rate` is the number of units of a
 * part in the basket. If `rate` is missing, the basket contains one unit.
 */
export function priceOfParts(
  parts: readonly { readonly price: number; readonly rate?: number | null }[],
): number {
  return parts.reduce(
    (total, { price, rate }) => costCalculator.add(total, costCalculator.multiply(rate || 1, price)),
    0,
  );
}

/**
 * Returns how many composite products can be made from the parts in stock, or 0 if there are no parts. A part whose
 * stock isn't tracked has the quantity `Infinity`, so it doesn't limit the result.
 */
export function compositeStock(
  parts: readonly { readonly quantity: number; readonly rate?: number | null }[],
): number {
  if (parts.length === 0) return 0;
  return Math.min(
    ...parts.map(({ quantity, rate }) => Math.floor(costCalculator.divide(quantity, rate || 1))),
  );
}
