import { PrecisionMath } from '../../core/money/precision-math';

const { multiply, subtract } = PrecisionMath;

/** The line of an invoice, with what promotion and discount take off all of it. */
interface DiscountedLine {
  readonly before: number;
  readonly after: number;
  readonly quantity: number;
  readonly takenOff: number;
}

/**
 * What a unit costs after promotion and discount. Of "buy two, get one free" only some units are cheaper:
 * the others, which are paid, still have the price from before. Amounts of a return are negative.
 */
export function paidUnitPrice({ before, after, quantity, takenOff }: DiscountedLine): number {
  const offAllUnits = Math.abs(multiply(subtract(before, after), quantity));
  const halala = 0.01;
  return offAllUnits > Math.abs(takenOff) + halala ? before : after;
}
