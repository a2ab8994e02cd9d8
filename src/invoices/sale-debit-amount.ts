import { PaymentMethodType } from '../core/app-constants';
import { PrecisionMath, sumOf } from '../core/money/precision-math';
import type { LegacyPayableInvoice } from '../receipts/record/legacy-pos-invoice';
import type { RebornInvoice, SaleWithReturns } from './reborn-invoice';

/**
 * Returns the amount that the customer still owes for a sale. Returned products reduce this amount. The sale must be in
 * the format of the back end's newer API.
 */
export function getSaleDebitAmount({ sellInvoice, returnInvoices }: SaleWithReturns): number {
  const settled = returnInvoices.flatMap(({ invoicePayments }) =>
    invoicePayments.filter(({ paymentMethodType }) => paymentMethodType === PaymentMethodType.DEBIT),
  );
  const open = PrecisionMath.subtract(sellInvoice.total, paidAmountOf(sellInvoice));
  return Math.max(0, PrecisionMath.subtract(open, sumOf(settled.map(({ amount }) => amount))));
}

/**
 * Returns the amount that was paid for a sale. Only "Credit" entries are payments. "Debit" entries are amounts that the
 * customer still owes.
 */
export function paidAmountOf({ invoicePayments }: PaymentsOf): number {
  return sumOf(invoicePayments.filter(({ type }) => type === 'Credit').map(({ amount }) => amount));
}

interface PaymentsOf {
  readonly invoicePayments: readonly Pick<RebornInvoice['invoicePayments'][number], 'type' | 'amount'>[];
}

/** Returns the amount that the customer still owes for a sale. `payable` has the format of the back end's older API. */
export function olderDebitAmount(payable: LegacyPayableInvoice): number {
  return PrecisionMath.subtract(payable.debitAmount, settledByReturns(payable));
}

export function settledByReturns({ PaymentToPayableInvoices: payments = [] }: LegacyPayableInvoice): number {
  return sumOf(payments.map(({ returnInvoicePaidAmount }) => returnInvoicePaidAmount));
}
