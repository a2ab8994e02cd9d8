import { round } from '../amounts';
import type { ShiftPayment } from '../state';
import type { StoredPayment } from './invoice-book';

/**
 * Returns the payments of a sale or return for the report of the shift. All amounts are positive. `change` is the money
 * that the cashier gave back, so it is subtracted from the cash payment.
 */
export function shiftPayments(payments: readonly StoredPayment[], change = 0): ShiftPayment[] {
  let open = change;
  return payments.flatMap(({ method, amount, terminalId }) => {
    // A payment without a method ID only records that a return has lowered the customer's debt. No money was paid.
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
