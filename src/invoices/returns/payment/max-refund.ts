import { PaymentMethodType, SOFTPOS_METHOD_NAME } from '../../../core/app-constants';
import { sumOf } from '../../../core/money/precision-math';
import type { CardTerminalService } from '../../../core/terminal/card-terminal-service';
import type { CardPurchase } from '../../../payment/record/card-purchases';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { isNewer, type RebornInvoice } from '../../reborn-invoice';
import type { SoldInvoice } from '../refund/sold-invoice';

/**
 * Returns the highest amount in SAR that can be refunded with this payment method. Cash refunds have no limit, so the
 * result is `Infinity`. This device's card terminal can only refund what the customer paid for the sale with the same
 * payment method, minus earlier refunds.
 */
export function maxRefund(
  method: Pick<RegisterPaymentMethod, 'name' | 'type'>,
  sold: SoldInvoice,
  purchases: readonly CardPurchase[],
  terminal: Pick<CardTerminalService, 'canBeTerminal' | 'isPaymentDevice'>,
): number {
  const amounts = paymentsOf(sold).flatMap(({ name, amount }) => (name === nameOf(method) ? amount : []));
  const left = sumOf(amounts);
  switch (method.type) {
    case PaymentMethodType.SOFTPOS:
      return terminal.canBeTerminal ? Math.min(left, refundableToKnownPayments(purchases)) : 0;
    case PaymentMethodType.CARD:
      // `amounts` is empty if the customer paid nothing with this payment method, for example because they paid in
      // cash. Don't limit the refund in this case. The cashier may still refund with this payment method, and a limit
      // of 0 would hide it.
      return terminal.isPaymentDevice && amounts.length > 0 ? left : Infinity;
    case PaymentMethodType.CASH:
    case PaymentMethodType.OTHER:
    case PaymentMethodType.POST:
    case PaymentMethodType.CREDIT:
    case PaymentMethodType.DEBIT:
      return Infinity;
  }
}

/**
 * Returns how much of the sale's card payments can still be refunded, in SAR, according to the records on this device.
 * If there are no records, for example because another phone charged the card, returns `Infinity`. `maxRefund` then
 * takes the limit from the sale's invoices.
 */
function refundableToKnownPayments(purchases: readonly CardPurchase[]): number {
  return purchases.length > 0 ? sumOf(purchases.map(({ refundable }) => refundable)) / 100 : Infinity;
}

interface Payment {
  readonly name: string;
  /** The amount in SAR, which is negative for refunds. */
  readonly amount: number;
}

function paymentsOf(sold: SoldInvoice): Payment[] {
  if (!isNewer(sold)) return [sold.sale, ...sold.returns].flatMap(olderPayments);
  const returned = sold.returnInvoices.flatMap(newerPayments);
  return [
    ...newerPayments(sold.sellInvoice),
    ...returned.map(({ name, amount }) => ({ name, amount: -amount })),
  ];
}

function newerPayments({ invoicePayments }: RebornInvoice): Payment[] {
  return invoicePayments.map(({ paymentMethodType: type, paymentMethodName: name, amount }) => ({
    name: nameOf({ type, name }),
    amount: Number(amount),
  }));
}

function olderPayments({ PayableInvoice: { payableInvoices = [] } }: LegacyPosInvoice): Payment[] {
  return payableInvoices.map(({ Payment: { paymentMethod: name, paidAmount: amount } }) => ({
    name,
    amount,
  }));
}

/**
 * Returns the name by which `maxRefund` recognises the payments that were made with this method. For card payments on a
 * phone, the back end's older API always sends the same name, even if the payment method itself has a different name.
 */
function nameOf({ type, name }: Pick<RegisterPaymentMethod, 'name' | 'type'>): string {
  return type === PaymentMethodType.SOFTPOS ? SOFTPOS_METHOD_NAME : name;
}
