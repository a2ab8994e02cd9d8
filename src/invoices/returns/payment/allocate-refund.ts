import { PaymentMethodType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { RegisterPaymentMethod } from '../../../registers/register-types';

/**
 * A part of a refund: either the amount that is paid out with one payment method, or the amount that reduces the
 * customer's debt.
 */
export interface RefundAllocation {
  readonly PaymentMethod: RegisterPaymentMethod | typeof debtReduction;
  /** The refunded amount. It is positive, although the money goes to the customer. */
  readonly amount: number;
}

/**
 * The payment methods with which a refund is paid out. If the customer still owes money for the sale, the refund first
 * reduces this debt, and only the rest is paid out.
 */
export interface RefundMethods {
  /**
   * The payment method for a refund to the customer's card. `maxAmount` is the highest amount in SAR that this device's
   * card terminal can refund.
   */
  readonly card?: { readonly method: RegisterPaymentMethod; readonly maxAmount: number };
  /** The payment method, such as cash, for the part of the refund that doesn't go back to the card. */
  readonly rest: RegisterPaymentMethod | undefined;
}

/** Used instead of a payment method for the part of a refund that reduces the customer's debt. */
const debtReduction = { name: PaymentMethodType.DEBIT, type: PaymentMethodType.DEBIT } as const;

/**
 * Divides the refund between the payment methods. The refund first reduces the customer's debt for this sale. Only the
 * rest is paid out.
 */
export function allocateRefund(
  total: number,
  debit: number,
  { card, rest }: RefundMethods,
): RefundAllocation[] {
  const settled = roundAmount(Math.min(total, Math.max(0, debit)));
  const paidOut = roundAmount(PrecisionMath.subtract(total, settled));
  const onCard = Math.min(paidOut, card?.maxAmount ?? 0);
  const parts = [
    { PaymentMethod: card?.method, amount: onCard },
    { PaymentMethod: rest, amount: roundAmount(PrecisionMath.subtract(paidOut, onCard)) },
    { PaymentMethod: debtReduction, amount: settled },
  ];
  return parts.flatMap(({ PaymentMethod, amount }) =>
    PaymentMethod && amount > 0 ? [{ PaymentMethod, amount }] : [],
  );
}
