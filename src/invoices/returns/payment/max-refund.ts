import { PaymentMethodType, SOFTPOS_METHOD_NAME } from '../../../core/app-constants';
import { sumOf } from '../../../core/money/precision-math';
import type { CardTerminalService } from '../../../core/terminal/card-terminal-service';
import type { CardPurchase } from '../../../payment/record/card-purchases';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { isNewer, type RebornInvoice } from '../../reborn-invoice';
import type { SoldInvoice } from '../refund/sold-invoice';

/**
 * Returns the highest possible refund with this payment method, in SAR. A card can't get back more than was charged to
 * it.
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
      // If the customer paid with another method, don't set a limit. A limit of 0 would hide this method from the
      // cashier.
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
 * Returns how much can still be refunded to the card, in SAR. `Infinity` if this device doesn't know the payments,
 * because the terminal then finds them itself.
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
 * Returns the name by which a payment method is recognised. If a phone is the card terminal, the back end's older API
 * always uses the same name.
 */
function nameOf({ type, name }: Pick<RegisterPaymentMethod, 'name' | 'type'>): string {
  return type === PaymentMethodType.SOFTPOS ? SOFTPOS_METHOD_NAME : name;
}
