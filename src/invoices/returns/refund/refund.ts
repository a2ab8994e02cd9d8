import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../../core/money/precision-math';
import { isNewer } from '../../reborn-invoice';
import { buildReturnCart } from './build-return-cart';
import { type DigitalLine, digitalLinesOf } from './digital-lines';
import { olderLineRefund } from './older-line-refund';
import type { ReturnedUnits } from './returned-units';
import type { SoldInvoice } from './sold-invoice';
import { unitsKeptByCustomer } from './units-kept-by-customer';

/** The money that the customer gets back for a return, with tax. */
export interface Refund {
  readonly total: number;
  /** The refund for each line, by the ID of the sold line. These amounts add up to exactly `total`. */
  readonly lines: ReadonlyMap<number, number>;
}

/**
 * Calculates the refund for the returned units from the prices that the customer paid. If no other units are left to
 * return, the refund is exactly the amount that hasn't been refunded yet, so that the customer doesn't lose 0.01 SAR
 * through rounding.
 */
export function refundOf(sold: SoldInvoice, units: readonly ReturnedUnits[]): Refund {
  const amounts = isNewer(sold) ? cartAmounts(sold, units) : olderAmounts(sold, units);
  const digitalLines = digitalLinesOf(sold);
  const isRest =
    unitsKeptByCustomer(sold, units) <= sumOf(digitalLines.map(({ quantity }) => quantity)) &&
    !digitalLines.some(({ lineId }) => amounts.has(lineId));
  return roundToTotal(
    amounts,
    isRest ? amountLeft(sold, digitalLines) : roundAmount(sumOf([...amounts.values()])),
  );
}

type Amounts = ReadonlyMap<number, number>;

function olderAmounts(
  { sale }: Extract<SoldInvoice, { sale: unknown }>,
  units: readonly ReturnedUnits[],
): Amounts {
  return new Map(
    units.map((returned) => {
      const line = sale.VariantToInvoices.find(({ id }) => id === returned.lineId);
      return [returned.lineId, line ? olderLineRefund(line, returned) : 0];
    }),
  );
}

function cartAmounts(
  { sellInvoice }: Extract<SoldInvoice, { sellInvoice: unknown }>,
  units: readonly ReturnedUnits[],
): Amounts {
  const { lineItems } = buildReturnCart(sellInvoice, units, '');
  return new Map(
    units.map(({ lineId }) => {
      const own = lineItems.filter(({ id }) => id === String(lineId));
      return [lineId, sumOf(own.map(({ total }) => total))];
    }),
  );
}

function amountLeft(sold: SoldInvoice, kept: readonly DigitalLine[]): number {
  const [total, ...returned] = isNewer(sold)
    ? [sold.sellInvoice.total, ...sold.returnInvoices.map(({ total: amount }) => -Number(amount))]
    : [sold.sale.totalTaxInclusive, ...sold.returns.map(({ totalTaxInclusive: amount }) => amount)];
  const left = PrecisionMath.add(total, sumOf(returned.map(Number)));
  return roundAmount(PrecisionMath.subtract(left, sumOf(kept.map((line) => line.total))));
}

/**
 * Rounds the refund of each line. If the rounded refunds don't add up to `total`, the difference is added to the
 * highest refund, where it matters least.
 */
function roundToTotal(amounts: Amounts, total: number): Refund {
  const lines = new Map([...amounts].map(([id, amount]) => [id, roundAmount(amount)]));
  const [dearest] = [...lines].toSorted(([, a], [, b]) => b - a);
  if (dearest) {
    const rest = PrecisionMath.subtract(total, sumOf([...lines.values()]));
    lines.set(dearest[0], PrecisionMath.add(dearest[1], rest));
  }
  return { total, lines };
}
