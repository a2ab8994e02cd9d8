import type { Merchant, Register, Shift } from '../state';

/**
 * Returns the register's open shift. If the register is closed, returns its last shift, where later payments are
 * counted.
 */
export function shiftFor({ shifts }: Merchant, { id, shiftId }: Register): Shift | undefined {
  return (
    shifts.find((shift) => shift.id === shiftId) ?? shifts.findLast(({ registerId }) => registerId === id)
  );
}
