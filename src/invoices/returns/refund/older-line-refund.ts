import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import { PrecisionMath, sumOf } from '../../../core/money/precision-math';
import type { LegacyInvoiceLine } from '../../../receipts/record/legacy-pos-invoice';
import type { ReturnedUnits } from './returned-units';

type Returned = Pick<ReturnedUnits, 'quantity' | 'promotionQuantity'>;

/**
 * Calculates the refund for the returned units of one line. If a promotion made only some of the units cheaper, their
 * price is derived from the line's total, because the back end's older API doesn't send it. For example, if three units
 * cost 250 SAR, and two of them had the normal price of 100 SAR, the third unit cost 50 SAR.
 */
export function olderLineRefund(line: LegacyInvoiceLine, { quantity, promotionQuantity }: Returned): number {
  const { totalInclusive, quantity: sold, promotion, promotionQuantity: covered = 0 } = line;
  if (kindOfPromotion(promotion)?.discountedUnits !== 'some' || covered === 0 || covered === sold) {
    return PrecisionMath.divide(PrecisionMath.multiply(totalInclusive, quantity + promotionQuantity), sold);
  }
  const full = PrecisionMath.add(line.costInclusive, extrasOfUnit(line));
  const unit = PrecisionMath.multiply(full, PrecisionMath.subtract(1, line.discountRate ?? 0));
  const ordinary = PrecisionMath.multiply(unit, sold - covered);
  const cheaper = PrecisionMath.divide(PrecisionMath.subtract(totalInclusive, ordinary), covered);
  return PrecisionMath.add(
    PrecisionMath.multiply(unit, quantity),
    PrecisionMath.multiply(cheaper, promotionQuantity),
  );
}

function extrasOfUnit({ VariantToInvoiceExtras: extras = [], quantity: sold }: LegacyInvoiceLine): number {
  const amounts = extras.map(({ price, taxAmount, quantity }) =>
    PrecisionMath.multiply(PrecisionMath.add(price, taxAmount), quantity),
  );
  return PrecisionMath.divide(sumOf(amounts), sold);
}
