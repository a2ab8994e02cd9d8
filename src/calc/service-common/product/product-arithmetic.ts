import type { Operand } from '../../pos-core/calculation/calculation-service';
import { isMoneyOff } from '../../pos-core/promotion/is-money-off';
import { costCalculator } from '../cost-calculator';

/*
 * What prices and stock follow from, whoever asks: the till while it sells, the device offline, the
 * back end before it stores a sale. Which stock row counts is for the caller to say.
 */

/** Takes a tax of `rate` percent out of a price that includes it. */
export function withoutTax(price: Operand, rate: Operand): number {
  return costCalculator.divide(price, costCalculator.add(1, costCalculator.divide(rate, 100)));
}

export interface PriceCut {
  readonly discountType?: string | null;
  /** Money off a unit for "fixed" and "amount", percent for everything else. */
  readonly amount?: number | string | null;
}

/** A unit's price after a promotion: at best it is free. */
export function priceAfterPromotion(price: Operand, { discountType, amount }: PriceCut): number {
  const cut = Number(amount ?? 0);
  const left = isMoneyOff(discountType)
    ? costCalculator.subtract(price, cut)
    : costCalculator.multiply(costCalculator.subtract(1, costCalculator.divide(cut, 100)), price);
  return Math.max(0, left);
}

/** Units of serial numbers or batches: an oversold batch takes nothing from the others. */
export function trackedQuantity(tracks: readonly { readonly quantity: number }[]): number {
  return tracks.reduce((total, { quantity }) => costCalculator.add(total, Math.max(0, quantity)), 0);
}

/** What the parts of one composite cost together; an absent rate is one unit. */
export function priceOfParts(
  parts: readonly { readonly price: number; readonly rate?: number | null }[],
): number {
  return parts.reduce(
    (total, { price, rate }) => costCalculator.add(total, costCalculator.multiply(rate || 1, price)),
    0,
  );
}

/**
 * How many composites can be made: the scarcest part decides, an infinite one never. Without parts
 * there is nothing to make.
 */
export function makeableQuantity(
  parts: readonly { readonly quantity: number; readonly rate?: number | null }[],
): number {
  if (parts.length === 0) return 0;
  return Math.min(
    ...parts.map(({ quantity, rate }) => Math.floor(costCalculator.divide(quantity, rate || 1))),
  );
}
