import { round } from '../amounts';
import type { ShiftPayment } from '../state';
import type { StoredPayment } from './invoice-book';

/** What moved through each payment method, always positive. Change goes back out of the cash. */
export function shiftPayments(payments: readonly StoredPayment[], change = 0): ShiftPayment[] {
  let open = change;
  return payments.flatMap(({ method, amount, terminalId }) => {
    // Debt that a return settles is no money.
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
