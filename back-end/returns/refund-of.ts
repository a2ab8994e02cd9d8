import { round, sum } from '../amounts';
import type { StoredInvoice, StoredLine } from '../sales/invoice-book';
import { figuresOf } from '../sales/line-figures';
import type { ReturnedProduct, ReturnRequest } from './read-return';
import { unitsLeft } from './returned-before';

export type Family = 'older' | 'newer';

/** The amount of a refund. `total` includes `tax`. */
export interface RefundAmount {
  readonly total: number;
  readonly tax: number;
  /**
   * The largest accepted difference between `total` and the refund that the app has calculated. Small differences occur
   * because the app rounds each line.
   */
  readonly tolerance: number;
}

/**
 * Calculates the refund from the prices that the customer paid. If nothing of the sale is left to return afterwards,
 * the refund is everything that hasn't been refunded yet, so that rounding differences from earlier refunds even out.
 * Gift cards that the customer bought are never refunded.
 */
export function refundOf(
  { sale, products }: Pick<ReturnRequest, 'sale' | 'products'>,
  earlier: readonly StoredInvoice[],
  family: Family,
): RefundAmount {
  if (isLastReturn(sale, earlier, products)) {
    const totals = [sale, ...earlier].map((invoice) => invoice.totals);
    const kept = sale.lines.filter(isNotReturnable);
    return {
      total: round(
        sum(totals.map(({ total }) => total)) - sum(kept.map(({ totalInclusive }) => totalInclusive)),
      ),
      tax: round(sum(totals.map(({ tax }) => tax)) - sum(kept.map(({ taxAmount }) => taxAmount))),
      tolerance: 0.001,
    };
  }
  const amounts = products.map((item) => {
    const total = refundOfProduct(sale, item, family);
    const { taxRate } = figuresOf(sale, item.line);
    return { total, tax: total - total / (1 + taxRate) };
  });
  return {
    total: sum(amounts.map(({ total }) => total)),
    tax: sum(amounts.map(({ tax }) => tax)),
    tolerance: 0.005 * Math.max(1, products.length) + 0.001,
  };
}

export function refundOfProduct(sale: StoredInvoice, product: ReturnedProduct, family: Family): number {
  return family === 'older' ? olderRefund(sale, product) : newerRefund(sale, product);
}

/**
 * Calculates the refund for one line as the older API does: each unit at the price that the customer paid. If a
 * promotion made only some units cheaper, their price isn't stored, so it is worked out from the line's total.
 */
function olderRefund(sale: StoredInvoice, { line, quantity, cheaperQuantity }: ReturnedProduct): number {
  const { price, extras, cheaperUnits, taxRate } = figuresOf(sale, line);
  if (cheaperUnits === 0 || cheaperUnits === line.quantity) {
    return (line.totalInclusive / line.quantity) * (quantity + cheaperQuantity);
  }
  const unit = (price + extras) * (1 + taxRate) * (1 - (line.discountRate ?? 0));
  const cheaperUnit = (line.totalInclusive - unit * (line.quantity - cheaperUnits)) / cheaperUnits;
  return unit * quantity + cheaperUnit * cheaperQuantity;
}

/**
 * Calculates the refund for one line, as the newer API does. Some promotions make only some of the units cheaper, such
 * as "buy two, get one free". `cheaperUnits` is then the number of these units, and the promotion is subtracted only
 * from their price. If `cheaperUnits` is 0, the promotion applies to all units.
 */
function newerRefund(sale: StoredInvoice, { line, quantity, cheaperQuantity }: ReturnedProduct): number {
  const { price, extras, discount, promotion, cheaperUnits, invoiceRate, taxRate } = figuresOf(sale, line);
  const units = quantity + cheaperQuantity;
  const promoted = cheaperUnits === 0 ? units : cheaperQuantity;
  const withoutTax = ((price + extras - discount) * units - promotion * promoted) * (1 - invoiceRate);
  return withoutTax * (1 + taxRate);
}

function isLastReturn(
  sale: StoredInvoice,
  earlier: readonly StoredInvoice[],
  products: readonly ReturnedProduct[],
): boolean {
  const returnable = sale.lines.filter((line) => !isNotReturnable(line));
  return returnable.every((line) => {
    const now = products.filter((item) => item.line === line);
    const units = sum(now.map(({ quantity, cheaperQuantity }) => quantity + cheaperQuantity));
    return round(unitsLeft(line, earlier) - units, 6) <= 0;
  });
}

/**
 * Whether a sold line can't be returned. This is the case for gift cards, because the customer has already seen the
 * codes of the cards.
 */
export function isNotReturnable({ VariantToInvoiceEcards: codes }: StoredLine): boolean {
  return codes.length > 0;
}
