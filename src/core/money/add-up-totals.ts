import { roundAsShown } from './money-helpers';
import { PrecisionMath } from './precision-math';

const { add, subtract } = PrecisionMath;

/** How a total comes about: subtotal − promotions − discount + tax. */
export interface TotalRows {
  readonly subtotal: number;
  readonly promotions: number;
  readonly discount: number;
  readonly tax: number;
  readonly total: number;
}

/** More than five rounded amounts can miss together has another reason, which isn’t hidden here. */
const MOST_LOST_BY_ROUNDING = 0.025;

/**
 * The rows in whole halalas, still adding up to the total. The discount follows from the others, so it
 * takes what rounding lost; without one the subtotal does.
 */
export function addUpTotals(rows: TotalRows): TotalRows {
  const tax = roundAsShown(rows.tax);
  const total = roundAsShown(rows.total);
  const promotions = roundAsShown(rows.promotions);
  const discount = roundAsShown(rows.discount);
  const subtotal = roundAsShown(rows.subtotal);

  const lost = subtract(add(total, add(promotions, discount)), add(subtotal, tax));
  const shown = { subtotal, promotions, discount, tax, total };
  if (Math.abs(lost) > MOST_LOST_BY_ROUNDING) return shown;
  return Math.abs(discount) > Math.abs(lost)
    ? { ...shown, discount: subtract(discount, lost) }
    : { ...shown, subtotal: add(subtotal, lost) };
}
