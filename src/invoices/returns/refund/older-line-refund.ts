import { kindOfPromotion } from '../../../calc/pos-core/promotion/promotion-kinds';
import { PrecisionMath, sumOf } from '../../../core/money/precision-math';
import type { LegacyInvoiceLine } from '../../../receipts/record/legacy-pos-invoice';
import type { ReturnedUnits } from './returned-units';

type Returned = Pick<ReturnedUnits, 'quantity' | 'promotionQuantity'>;

/**
 * Calculates the refund for one line of the older API. If a promotion has made only some units cheaper, the line
 * doesn't contain the price of a cheaper unit. To calculate that price, this function subtracts the price of all other
 * units from the line's total, and divides the rest by the number of cheaper units.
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
