import { PaymentMethodType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { RegisterPaymentMethod } from '../../../registers/register-types';

/** The part of a refund that is paid with one method. */
export interface RefundAllocation {
  readonly PaymentMethod: RegisterPaymentMethod | typeof debtReduction;
  /** The refunded amount. It is positive, although the money goes to the customer. */
  readonly amount: number;
}

/** The payment methods for the part of the refund that isn't used to reduce the customer's debt. */
export interface RefundMethods {
  /** The payment method of a card that this device's terminal can refund, and the highest amount that it can refund. */
  readonly card?: { readonly method: RegisterPaymentMethod; readonly maxAmount: number };
  /** The method for the part of the refund that doesn't go to the card. */
  readonly rest: RegisterPaymentMethod | undefined;
}

/** The "method" for the part of a refund that reduces the customer's debt instead of being paid out. */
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
