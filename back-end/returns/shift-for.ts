import type { Merchant, Register, Shift } from '../state';

/**
 * Returns the shift to which a new payment or refund at this register is added: the open shift or, if the register is
 * closed, the last one.
 */
export function shiftFor({ shifts }: Merchant, { id, shiftId }: Register): Shift | undefined {
  return (
    shifts.find((shift) => shift.id === shiftId) ?? shifts.findLast(({ registerId }) => registerId === id)
  );
}
