import { kindOfPromotion, type PromotionKind } from '../../../calc/pos-core/promotion/promotion-kinds';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { LegacyInvoiceLine } from '../../../receipts/record/legacy-pos-invoice';
import { isNewer, type RebornInvoiceVariant } from '../../reborn-invoice';
import { countUnits, type ReturnedUnits } from './returned-units';
import type { SoldInvoice } from './sold-invoice';

/**
 * Calculates how many units of the sale the customer still has after returning `units`. Earlier returns are also
 * subtracted.
 */
export function unitsKeptByCustomer(sold: SoldInvoice, units: readonly ReturnedUnits[]): number {
  const [before, back] = isNewer(sold)
    ? [
        sold.sellInvoice.invoiceVariants.map(soldUnits),
        sold.returnInvoices.flatMap(({ invoiceVariants }) => invoiceVariants.map(returnedUnits)),
      ]
    : [
        sold.sale.VariantToInvoices.map(olderSoldUnits),
        sold.returns.flatMap(({ VariantToInvoices: lines }) => lines.map(olderReturnedUnits)),
      ];
  const sum = (counts: readonly number[]) => counts.reduce((total, count) => total + count, 0);
  return PrecisionMath.subtract(sum(before), sum(back) + countUnits(units));
}

export function soldUnits(line: RebornInvoiceVariant): number {
  return (hasPromotionOn(line, 'all') && Number(line.promotionQuantity)) || Number(line.quantity);
}

/**
 * Counts the returned units of a line. On the invoice of a return, `quantity` doesn't include the units that a
 * promotion made cheaper, so this function adds them.
 */
export function returnedUnits(line: RebornInvoiceVariant): number {
  const cheaper = hasPromotionOn(line, 'some') ? Number(line.promotionQuantity) : 0;
  return soldUnits(line) + cheaper;
}

export function olderSoldUnits({ promotion, promotionQuantity, quantity }: LegacyInvoiceLine): number {
  return (kindOfPromotion(promotion)?.discountedUnits === 'all' && promotionQuantity) || quantity;
}

export function olderReturnedUnits(line: LegacyInvoiceLine): number {
  const hasTwoPrices = kindOfPromotion(line.promotion)?.discountedUnits === 'some';
  const cheaper = hasTwoPrices ? (line.promotionQuantity ?? 0) : 0;
  return Math.abs(olderSoldUnits(line) + cheaper);
}

function hasPromotionOn(
  { discounts }: RebornInvoiceVariant,
  units: PromotionKind['discountedUnits'],
): boolean {
  return discounts.some(({ meta }) => kindOfPromotion(meta?.promotion)?.discountedUnits === units);
}
