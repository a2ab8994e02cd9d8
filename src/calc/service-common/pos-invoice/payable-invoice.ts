import type { PayableInvoice, PaymentStatus } from './pos-invoice';
import { posInvoiceCalculationService as money } from './pos-invoice-calculation-service';
import type { LegacySaleInvoicePayload } from './sale-request';

type PaidSale = Pick<
  LegacySaleInvoicePayload,
  | 'taxation'
  | 'payments'
  | 'restForCustomer'
  | 'generalDiscountAmount'
  | 'generalDiscountType'
  | 'paymentDueDate'
>;

/**
 * The smallest amount that a customer can owe, in SAR. A smaller unpaid amount is only a rounding difference, so the
 * invoice counts as paid.
 */
export const smallestDebt = 0.01;

/**
 * Summarises how an invoice was paid. `hasCustomer` says whether the cashier selected a customer. Only then can a part
 * of the total be paid later.
 */
export function payableInvoice(sale: PaidSale, total: number, hasCustomer: boolean): PayableInvoice {
  const payments = sale.payments ?? [];
  const paid = payments.reduce((sum, { amount }) => money.add(sum, amount), 0);
  const open = money.subtract(total, paid);
  const isPostPay = hasCustomer && open >= smallestDebt;
  const methods = payments.map(({ PaymentMethod }) => PaymentMethod.name);
  return {
    discountAmount: sale.generalDiscountAmount ?? 0,
    discountType: sale.generalDiscountType,
    taxation: sale.taxation,
    restForCustomer: sale.restForCustomer,
    paymentOption: isPostPay ? 'PayLater' : 'PayNow',
    totalBeforePayment: money.roundTo2Decimals(total),
    totalAfterPayment: money.roundTo2Decimals(open),
    debitAmount: money.roundTo2Decimals(open),
    paidAmount: paid,
    paymentStatus: getPaymentStatus(paid, open),
    paymentMethod: [...methods, ...(isPostPay ? ['PostPay'] : [])].join(', '),
    paymentMethodId: payments.length === 1 ? payments[0]?.PaymentMethod.id : undefined,
    paymentDueDate: sale.paymentDueDate ? Date.parse(sale.paymentDueDate) : Date.now(),
  };
}

/** Returns the payment status of an invoice, or `undefined` if nothing was paid and nothing is owed. */
export function getPaymentStatus(paid: number, open: number): PaymentStatus | undefined {
  const isOpen = open >= smallestDebt;
  if (paid > 0) return isOpen ? 'PartiallyPaidDebtor' : 'Paid';
  return paid === 0 && isOpen ? 'NotPaidDebtor' : undefined;
}
