import { PrecisionMath } from '../../core/money/precision-math';

const { multiply, subtract } = PrecisionMath;

/**
 * A line of an invoice. `before` and `after` are the unit prices before and after promotions and discounts. `takenOff`
 * is the amount by which promotions and discounts reduce the whole line.
 */
interface DiscountedLine {
  readonly before: number;
  readonly after: number;
  readonly quantity: number;
  readonly takenOff: number;
}

/**
 * Returns the unit price that is printed on the receipt. Usually this is the price after promotions and discounts. But
 * an offer such as "buy two, get one free" makes only some of the units cheaper. In this case, returns the full price,
 * which the customer pays for the other units.
 *
 * For returned products, `quantity` and `takenOff` can be negative, so the function compares absolute values.
 */
export function paidUnitPrice({ before, after, quantity, takenOff }: DiscountedLine): number {
  const offAllUnits = Math.abs(multiply(subtract(before, after), quantity));
  const halala = 0.01;
  return offAllUnits > Math.abs(takenOff) + halala ? before : after;
}
