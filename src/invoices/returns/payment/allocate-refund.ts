import { PaymentMethodType } from '../../../core/app-constants';
import { roundAmount } from '../../../core/money/money-helpers';
import { PrecisionMath } from '../../../core/money/precision-math';
import type { RegisterPaymentMethod } from '../../../registers/register-types';

/** A part of the money that goes back. */
export interface RefundAllocation {
  readonly PaymentMethod: RegisterPaymentMethod | typeof openDebit;
  /** positive */
  readonly amount: number;
}

/** Isn't paid out: the customer owes less. */
const openDebit = { name: PaymentMethodType.DEBIT, type: PaymentMethodType.DEBIT } as const;

/** What the customer owes for the sale is settled first; the chosen method pays out the rest. */
export function allocateRefund(
  total: number,
  debit: number,
  method: RegisterPaymentMethod | undefined,
): RefundAllocation[] {
  const settled = roundAmount(Math.min(total, Math.max(0, debit)));
  const paidOut = roundAmount(PrecisionMath.subtract(total, settled));
  return [
    ...(paidOut > 0 && method ? [{ PaymentMethod: method, amount: paidOut }] : []),
    ...(settled > 0 ? [{ PaymentMethod: openDebit, amount: settled }] : []),
  ];
}
