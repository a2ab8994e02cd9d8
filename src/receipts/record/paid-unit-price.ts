import { PrecisionMath } from '../../core/money/precision-math';

const { multiply, subtract } = PrecisionMath;

/** A line of an invoice. `takenOff` is the amount by which promotions and discounts reduce the whole line. */
interface DiscountedLine {
  readonly before: number;
  readonly after: number;
  readonly quantity: number;
  readonly takenOff: number;
}

/**
 * Returns the price of a unit after promotions and discounts. With an offer such as "buy two, get one free", only some
 * units are cheaper. In that case, this is the price of the other units, which stays the same. The amounts of a return
 * are negative.
 */
export function paidUnitPrice({ before, after, quantity, takenOff }: DiscountedLine): number {
  const offAllUnits = Math.abs(multiply(subtract(before, after), quantity));
  const halala = 0.01;
  return offAllUnits > Math.abs(takenOff) + halala ? before : after;
}
