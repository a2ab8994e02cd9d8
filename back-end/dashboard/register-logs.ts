/*
 * Combines each register of a location with its latest shift and derives two lists from the pairs.
 * `registers` holds the state of the shift and the cash movements, and `report` holds the sums of
 * payments. A reader joins them by register ID and payment method ID.
 */
import { round, sum } from '../amounts';
import { effectOn } from '../registers/register-report';
import { nameOf } from '../sales/older-invoice';
import type { Merchant, ShiftEntry } from '../state';

/**
 * Returns the registers of a location, each with the amounts of its latest shift. These amounts must match the report
 * that is printed when the register is closed.
 */
export function registerLogs(merchant: Merchant, locationId: number) {
  const registers = merchant.registers
    .filter((register) => register.locationId === locationId)
    .map((register) => {
      // Taking the last match relies on `shifts` being in order of opening. The shift may already
      // be closed. A register without a shift stays in the result, with no entries and with
      // amounts of 0.
      const shift = merchant.shifts.findLast(({ registerId }) => registerId === register.id);
      return { register, shift, entries: shift?.entries ?? [] };
    });
  return {
    registers: registers.map(({ register: { id, name, status, paymentMethods }, shift, entries }) => ({
      id,
      name,
      status,
      username: shift && nameOf(merchant, shift.userId),
      openedAt: shift?.openedAt.toISOString() ?? null,
      closedAt: shift?.closedAt?.toISOString() ?? null,
      openingAmount: shift?.openingAmount ?? 0,
      paymentMethods: paymentMethods.map((method) => ({
        id: method.id,
        name: method.name,
        expenses: moved(entries, 'expense', method.id),
        additions: moved(entries, 'addition', method.id),
        withdrawals: moved(entries, 'withdrawal', method.id),
        isCashManagement: method.type === 'Cash',
      })),
    })),
    report: registers.flatMap(({ register, entries }) =>
      register.paymentMethods.map(({ id }) => ({
        registerId: register.id,
        paymentMethodId: id,
        paymentSum: round(sum(entries.map((entry) => ('payments' in entry ? effectOn(id, entry) : 0)))),
      })),
    ),
  };
}

/**
 * Adds up the movements of one kind for one payment method. Other entries count as 0, including
 * those without an `amount`.
 */
function moved(entries: readonly ShiftEntry[], kind: ShiftEntry['kind'], methodId: number): number {
  const amounts = entries.map((entry) =>
    entry.kind === kind && 'amount' in entry && entry.paymentMethodId === methodId ? entry.amount : 0,
  );
  return round(sum(amounts));
}
