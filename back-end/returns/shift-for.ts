import type { Merchant, Register, Shift } from '../state';

/** The register's current shift; money that moved after its closing counts in the last one. */
export function shiftFor({ shifts }: Merchant, { id, shiftId }: Register): Shift | undefined {
  return (
    shifts.find((shift) => shift.id === shiftId) ?? shifts.findLast(({ registerId }) => registerId === id)
  );
}
