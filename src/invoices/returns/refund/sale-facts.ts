import { PaymentMethodType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import type { LegacyPosInvoice } from '../../legacy-pos-invoice';
import { SOFTPOS_METHOD_NAME } from '../../listed-invoice';
import type { RebornInvoice } from '../../reborn-invoice';
import { getSaleDebitAmount, legacyDebitAmount } from '../../sale-debit-amount';
import { isNewer, type SoldInvoice } from './sold-invoice';

export function saleOf(sold: SoldInvoice): LegacyPosInvoice | RebornInvoice {
  return isNewer(sold) ? sold.sellInvoice : sold.sale;
}

export function customerOf(sold: SoldInvoice) {
  return isNewer(sold) ? sold.sellInvoice.customer : sold.sale.Customer;
}

/** What the customer still owes for the sale. */
export function openDebitOf(sold: SoldInvoice): number {
  const debit = isNewer(sold) ? getSaleDebitAmount(sold) : legacyDebitAmount(sold.sale.PayableInvoice);
  return Math.max(0, roundAmount(debit));
}

export function paymentMethodsOf(sold: SoldInvoice): string[] {
  return isNewer(sold)
    ? sold.sellInvoice.invoicePayments.map(({ paymentMethodType }) => paymentMethodType)
    : (sold.sale.PayableInvoice.paymentMethod?.split(', ') ?? []);
}

/** Only then can the phone's terminal pay it back. */
export function isPaidAtPhone(sold: SoldInvoice): boolean {
  const method = isNewer(sold) ? PaymentMethodType.SOFTPOS : SOFTPOS_METHOD_NAME;
  return paymentMethodsOf(sold).includes(method);
}

/** Nobody else has returned or paid anything since. */
export function isUnchanged(before: SoldInvoice, now: SoldInvoice): boolean {
  const returnIds = (sold: SoldInvoice) =>
    (isNewer(sold) ? sold.returnInvoices : sold.returns).map(({ id }) => id).toSorted((a, b) => a - b);
  return openDebitOf(before) === openDebitOf(now) && String(returnIds(before)) === String(returnIds(now));
}
