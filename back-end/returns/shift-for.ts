import type { Merchant, Register, Shift } from '../state';

/**
 * Returns the shift to which a payment belongs. This is the register's open shift or, if the register is closed, its
 * last shift.
 */
export function shiftFor({ shifts }: Merchant, { id, shiftId }: Register): Shift | undefined {
  return (
    shifts.find((shift) => shift.id === shiftId) ?? shifts.findLast(({ registerId }) => registerId === id)
  );
}
