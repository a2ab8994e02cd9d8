import { PaymentMethodType, SOFTPOS_METHOD_NAME } from '../../../core/app-constants';
import { sumOf } from '../../../core/money/precision-math';
import type { CardTerminalService } from '../../../core/terminal/card-terminal-service';
import type { CardPurchase } from '../../../payment/record/card-purchases';
import type { LegacyPosInvoice } from '../../../receipts/record/legacy-pos-invoice';
import type { RegisterPaymentMethod } from '../../../registers/register-types';
import { isNewer, type RebornInvoice } from '../../reborn-invoice';
import type { SoldInvoice } from '../refund/sold-invoice';

/**
 * How much of a sale can be paid back by a method, in riyals. The card terminal of this device pays back what cards
 * have paid, received debts included, and haven’t got back yet; other methods have no limit.
 */
export function mostRefundable(
  method: Pick<RegisterPaymentMethod, 'name' | 'type'>,
  sold: SoldInvoice,
  purchases: readonly CardPurchase[],
  terminal: Pick<CardTerminalService, 'canBeTerminal' | 'isPaymentDevice'>,
): number {
  const amounts = paymentsOf(sold).flatMap(({ name, amount }) => (name === nameOf(method) ? amount : []));
  const left = sumOf(amounts);
  switch (method.type) {
    case PaymentMethodType.SOFTPOS:
      return terminal.canBeTerminal ? Math.min(left, knownTo(purchases)) : 0;
    case PaymentMethodType.CARD:
      // The customer may have paid by a card of another name.
      return terminal.isPaymentDevice && amounts.length > 0 ? left : Infinity;
    case PaymentMethodType.CASH:
    case PaymentMethodType.OTHER:
    case PaymentMethodType.POST:
    case PaymentMethodType.CREDIT:
    case PaymentMethodType.DEBIT:
      return Infinity;
  }
}

/** A till that knows none of the sale’s purchases leaves it to the phone’s terminal to find them. */
function knownTo(purchases: readonly CardPurchase[]): number {
  return purchases.length > 0 ? sumOf(purchases.map(({ left }) => left)) / 100 : Infinity;
}

interface Payment {
  readonly name: string;
  /** negative when it went back */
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

/** The older back end has one name for what phones take, whatever the register calls it. */
function nameOf({ type, name }: Pick<RegisterPaymentMethod, 'name' | 'type'>): string {
  return type === PaymentMethodType.SOFTPOS ? SOFTPOS_METHOD_NAME : name;
}
