import { round } from '../amounts';
import type { ShiftPayment } from '../state';
import type { StoredPayment } from './invoice-book';

/**
 * Returns the amount that each payment method took or paid back, always as a positive number. Change is subtracted from
 * the cash.
 */
export function shiftPayments(payments: readonly StoredPayment[], change = 0): ShiftPayment[] {
  let open = change;
  return payments.flatMap(({ method, amount, terminalId }) => {
    // A payment without a method records that a return settled a debt; no money moved.
    if (method.id === undefined) return [];
    const moved = Math.abs(amount);
    const back = method.type === 'Cash' ? Math.min(open, moved) : 0;
    open = round(open - back);
    return {
      paymentMethodId: method.id,
      amount: round(moved - back),
      ...(terminalId && { terminalId }),
    };
  });
}
