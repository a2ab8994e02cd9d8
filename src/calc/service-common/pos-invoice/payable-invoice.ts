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

/** Less than the smallest coin is nothing to pay. */
export const smallestDebt = 0.01;

/** What was paid of an invoice, and how. Only a customer can owe the rest. */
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

/** An invoice of 0 with nothing paid has no status. */
export function getPaymentStatus(paid: number, open: number): PaymentStatus | undefined {
  const isOpen = open >= smallestDebt;
  if (paid > 0) return isOpen ? 'PartiallyPaidDebtor' : 'Paid';
  return paid === 0 && isOpen ? 'NotPaidDebtor' : undefined;
}
