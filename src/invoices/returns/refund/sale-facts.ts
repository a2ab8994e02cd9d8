/*
 * Answers questions about a sale in either API format, so that callers needn't know which one they
 * hold. Each function uses `isNewer` to choose the fields to read. `isUnchanged` builds on
 * `openDebitOf` and on the IDs of the returns.
 */
import { roundAmount } from '../../../core/money/money-helpers';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import { isNewer, type RebornInvoice } from '../../reborn-invoice';
import { getSaleDebitAmount, olderDebitAmount } from '../../sale-debit-amount';
import type { SoldInvoice } from './sold-invoice';

export function saleOf(sold: SoldInvoice): LegacyPosInvoice | RebornInvoice {
  return isNewer(sold) ? sold.sellInvoice : sold.sale;
}

export function customerOf(sold: SoldInvoice) {
  return isNewer(sold) ? sold.sellInvoice.customer : sold.sale.Customer;
}

export function hasCustomer(sold: SoldInvoice): boolean {
  // An older sale with only a `customerId` counts too, so this can be `true` although `customerOf`
  // finds no customer.
  return Boolean(isNewer(sold) ? sold.sellInvoice.customer : (sold.sale.Customer ?? sold.sale.customerId));
}

export function openDebitOf(sold: SoldInvoice): number {
  const debit = isNewer(sold) ? getSaleDebitAmount(sold) : olderDebitAmount(sold.sale.PayableInvoice);
  // A negative debit counts as 0. Rounding also lets `isUnchanged` compare two debits with `===`.
  return Math.max(0, roundAmount(debit));
}

export function paymentMethodsOf(sold: SoldInvoice): string[] {
  return isNewer(sold)
    ? sold.sellInvoice.invoicePayments.map(({ paymentMethodType }) => paymentMethodType)
    : (sold.sale.PayableInvoice.paymentMethod?.split(', ') ?? []);
}

/**
 * Compares two versions of the same sale that were loaded at different times. Returns `false` if a return or a payment
 * was recorded in between.
 */
export function isUnchanged(before: SoldInvoice, now: SoldInvoice): boolean {
  // Sorted, so that the order in which the returns were loaded doesn't matter.
  const returnIds = (sold: SoldInvoice) =>
    (isNewer(sold) ? sold.returnInvoices : sold.returns).map(({ id }) => id).toSorted((a, b) => a - b);
  // Two arrays are never `===`, so their joined IDs are compared, such as "3,8".
  return openDebitOf(before) === openDebitOf(now) && String(returnIds(before)) === String(returnIds(now));
}
