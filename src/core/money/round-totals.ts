import { roundAsPrinted } from './money-helpers';
import { PrecisionMath } from './precision-math';

const { add, subtract } = PrecisionMath;

/** The amounts that are shown for a sale. They have to add up: subtotal − promotions − discount + tax = total. */
export interface TotalRows {
  readonly subtotal: number;
  readonly promotions: number;
  readonly discount: number;
  readonly tax: number;
  readonly total: number;
}

/**
 * Rounding changes each of the five amounts in `TotalRows` by up to 0.005 SAR, so the total can differ from the sum of
 * the other amounts by up to 0.025 SAR. A larger difference must have another cause, so it isn't corrected.
 */
const MAX_LOST_BY_ROUNDING = 0.025;

/**
 * Rounds the amounts to halalas (0.01 SAR) so that they still add up to the total. If the rounded amounts don't add up,
 * the function adjusts the discount. If there is no discount, it adjusts the subtotal.
 */
export function roundTotals(rows: TotalRows): TotalRows {
  const tax = roundAsPrinted(rows.tax);
  const total = roundAsPrinted(rows.total);
  const promotions = roundAsPrinted(rows.promotions);
  const discount = roundAsPrinted(rows.discount);
  const subtotal = roundAsPrinted(rows.subtotal);

  const lost = subtract(add(total, add(promotions, discount)), add(subtotal, tax));
  const shown = { subtotal, promotions, discount, tax, total };
  if (Math.abs(lost) > MAX_LOST_BY_ROUNDING) return shown;
  return Math.abs(discount) > Math.abs(lost)
    ? { ...shown, discount: subtract(discount, lost) }
    : { ...shown, subtotal: add(subtotal, lost) };
}
