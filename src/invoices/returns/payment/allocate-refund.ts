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

/** How the customer gets the money that isn't settled with a debt. */
export interface RefundWays {
  /** to the card, as far as it goes: at this device's terminal */
  readonly card?: { readonly method: RegisterPaymentMethod; readonly most: number };
  /** for all that the card doesn't get */
  readonly rest: RegisterPaymentMethod | undefined;
}

/** Isn't paid out: the customer owes less. */
const openDebit = { name: PaymentMethodType.DEBIT, type: PaymentMethodType.DEBIT } as const;

/** What the customer owes for the sale is settled first. */
export function allocateRefund(total: number, debit: number, { card, rest }: RefundWays): RefundAllocation[] {
  const settled = roundAmount(Math.min(total, Math.max(0, debit)));
  const paidOut = roundAmount(PrecisionMath.subtract(total, settled));
  const onCard = Math.min(paidOut, card?.most ?? 0);
  const parts = [
    { PaymentMethod: card?.method, amount: onCard },
    { PaymentMethod: rest, amount: roundAmount(PrecisionMath.subtract(paidOut, onCard)) },
    { PaymentMethod: openDebit, amount: settled },
  ];
  return parts.flatMap(({ PaymentMethod, amount }) =>
    PaymentMethod && amount > 0 ? [{ PaymentMethod, amount }] : [],
  );
}
