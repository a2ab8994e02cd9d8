import type { SalePayment } from '../../calc/service-common/pos-invoice/sale-request';
import { PaymentMethodType } from '../../core/app-constants';
import { roundAmount } from '../../core/money/money-helpers';
import { PrecisionMath, sumOf } from '../../core/money/precision-math';
import type { TerminalShare } from '../record/payment-record';
import type { SaleRequest } from '../request/sale-request';
import type { PaymentMethod } from './offered-methods';

const { add, subtract } = PrecisionMath;

/**
 * What the cashier has entered on the payment page: one payment method for the whole sale, or an amount for each of
 * several methods.
 */
export interface Tender {
  readonly isSplit: boolean;
  /** The selected payment method. `undefined` until the page has loaded the payment methods. */
  readonly method?: Pick<PaymentMethod, 'name'>;
  /**
   * The cash that the customer hands over. `undefined` means the exact total, until the cashier enters another amount.
   * `null` means that the cashier has emptied the field.
   */
  readonly cash?: number | null;
  /** The amount for each payment method of a split payment, by the method's name. */
  readonly amounts: Readonly<Record<string, number | null>>;
}

/** The payments, the change and the unpaid amount, calculated from what the cashier has entered. */
export interface TenderResult {
  /** The payment method, if there is only one for the whole sale. */
  readonly method?: PaymentMethod;
  /** The amount that the customer hands over. The Pay button shows it. */
  readonly handedOver: number;
  /**
   * The payments that are stored with the sale. The cash payment is the amount that the shop keeps, without the change
   * given back.
   */
  readonly payments: readonly SalePayment[];
  readonly change: number;
  /** The amount that isn't covered by any payment yet. */
  readonly missing: number;
  /**
   * Whether the payments by methods other than cash add up to more than the total. The app then refuses the payment,
   * because the customer can only get change for cash.
   */
  readonly isOverpaid: boolean;
}

export const newTender: Tender = { isSplit: false, amounts: {} };

/**
 * Restores the payment methods and amounts that the cashier entered for an unfinished sale, so that the payment page
 * continues with them.
 */
export function tenderOf({ family, body, total }: SaleRequest): Tender {
  const payments =
    family === 'older'
      ? (body.payments ?? []).map(({ amount, PaymentMethod: { name } }) => ({ amount, name }))
      : body.payments.map(({ amount, paymentMethodName: name }) => ({ amount, name }));
  // If the sale has no payments, the customer will pay for all of it later.
  const [first = { name: PaymentMethodType.POST, amount: total }] = payments;
  if (first.amount === total) return { ...newTender, method: first };
  return { isSplit: true, amounts: Object.fromEntries(payments.map(({ name, amount }) => [name, amount])) };
}

/** Selects a payment method. If the method changes, the entered cash is reset to the exact total. */
export function chooseMethod(tender: Tender, method: PaymentMethod): Tender {
  return method.name === tender.method?.name ? tender : { ...newTender, method };
}

export function enterAmount(tender: Tender, { name }: PaymentMethod, amount: number | null): Tender {
  return { ...tender, amounts: { ...tender.amounts, [name]: amount } };
}

/**
 * Adds a banknote or a coin to the cash that the customer hands over. Until the cashier enters an amount or taps a
 * banknote or coin, `cash` is `undefined` and the page shows the exact total. The first banknote or coin replaces that
 * total instead of being added to it.
 */
export function addCash(tender: Tender, amount: number): Tender {
  return { ...tender, cash: add(tender.cash ?? 0, amount) };
}

export function settleTender(tender: Tender, offered: readonly PaymentMethod[], total: number): TenderResult {
  return tender.isSplit ? settleSplit(tender, offered, total) : settleWhole(tender, offered, total);
}

/**
 * Returns which card terminal has to charge the customer, and the amount in halalas (100 halalas = 1 SAR). `takesCards`
 * means that this device has a built-in card terminal, and that the cashier hasn't chosen another terminal of the shop.
 */
export function terminalShare(payments: readonly SalePayment[], takesCards: boolean): TerminalShare {
  const shareOf = (type: PaymentMethodType) =>
    sumOf(
      payments
        .filter(({ PaymentMethod: method }) => method.type === type)
        .map(({ amount }) => Math.round(PrecisionMath.multiply(amount, 100))),
    );
  const onPhone = shareOf(PaymentMethodType.SOFTPOS);
  if (onPhone > 0) return { terminal: 'softpos', share: onPhone };
  const onDevice = takesCards ? shareOf(PaymentMethodType.CARD) : 0;
  return onDevice > 0 ? { terminal: 'surepay', share: onDevice } : { share: 0 };
}

function settleWhole(tender: Tender, offered: readonly PaymentMethod[], total: number): TenderResult {
  const method = offered.find(({ name }) => name === tender.method?.name);
  if (!method) return { handedOver: 0, payments: [], change: 0, missing: total, isOverpaid: false };
  const isPost = method.type === PaymentMethodType.POST;
  const isCash = method.type === PaymentMethodType.CASH;
  const handedOver = isCash && tender.cash !== undefined ? roundAmount(tender.cash ?? 0) : total;
  return {
    method,
    handedOver,
    payments: !isPost && total > 0 ? [{ PaymentMethod: method, amount: Math.min(handedOver, total) }] : [],
    change: Math.max(0, roundAmount(subtract(handedOver, total))),
    missing: isPost ? total : Math.max(0, roundAmount(subtract(total, handedOver))),
    isOverpaid: false,
  };
}

/**
 * Calculates the change and the amount still owed when the customer pays with several methods. The change can't be
 * higher than the amount that is paid in cash.
 */
function settleSplit(tender: Tender, offered: readonly PaymentMethod[], total: number): TenderResult {
  const entered = offered
    .filter(({ type }) => type !== PaymentMethodType.POST)
    .map((method) => ({ PaymentMethod: method, amount: amountOf(tender, method) }));
  const handedOver = roundAmount(sumOf(entered.map(({ amount }) => amount)));
  const cash = sumOf(
    entered
      .filter((payment) => payment.PaymentMethod.type === PaymentMethodType.CASH)
      .map(({ amount }) => amount),
  );
  const tooMuch = Math.max(0, roundAmount(subtract(handedOver, total)));
  const change = Math.min(cash, tooMuch);
  let back = change;
  return {
    handedOver,
    payments: entered.flatMap(({ PaymentMethod: method, amount }) => {
      const returned = method.type === PaymentMethodType.CASH ? Math.min(back, amount) : 0;
      back = subtract(back, returned);
      const kept = roundAmount(subtract(amount, returned));
      return kept > 0 ? { PaymentMethod: method, amount: kept } : [];
    }),
    change,
    missing: Math.max(0, roundAmount(subtract(total, handedOver))),
    isOverpaid: tooMuch > change,
  };
}

function amountOf({ amounts }: Tender, { name }: PaymentMethod): number {
  return Math.max(0, roundAmount(amounts[name] ?? 0));
}
