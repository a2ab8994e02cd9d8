import { PrecisionMath } from '../../core/money/precision-math';

const { multiply, subtract } = PrecisionMath;

/** A line of an invoice. `before` and `after` are the prices of one unit before and after all discounts. */
interface DiscountedLine {
  readonly before: number;
  readonly after: number;
  readonly quantity: number;
  /** The sum of all discounts on the whole line. */
  readonly takenOff: number;
}

/**
 * Returns the unit price after discounts. If only some units are cheaper, as in "buy two, get one free", returns the
 * full price.
 */
export function paidUnitPrice({ before, after, quantity, takenOff }: DiscountedLine): number {
  // The quantity and the discount of returned products can be negative.
  const offAllUnits = Math.abs(multiply(subtract(before, after), quantity));
  const halala = 0.01;
  return offAllUnits > Math.abs(takenOff) + halala ? before : after;
}
