import { RegisterStatus } from '../core/app-enums';
import type { Register } from './register-types';

/** Why a user can't sell on a register, as they are told. */
export const RegisterRefusal = {
  OPENED_BY_ANOTHER: 'Register is already opened by another user',
  INACTIVE: 'This register is inactive',
  GONE: 'This register no longer exists',
  /** said of the register that a device has, not of one that its user is about to open */
  CLOSED: 'Your register has been closed',
} as const;
export type RegisterRefusal = (typeof RegisterRefusal)[keyof typeof RegisterRefusal];

export class RegisterRefusedError extends Error {
  constructor(override readonly message: RegisterRefusal) {
    super(message);
  }
}

/**
 * Gives back a register that the user can sell on, perhaps after opening it, and throws a refusal for any
 * other. Expects the record as it is now; undefined where there is none any more.
 */
export function requireUsable(register: Register | undefined, userId: number): Register {
  if (!register) throw new RegisterRefusedError(RegisterRefusal.GONE);
  if (register.status === RegisterStatus.INACTIVE) throw new RegisterRefusedError(RegisterRefusal.INACTIVE);
  if (register.status === RegisterStatus.OPENED && register.openedByUserId !== userId)
    throw new RegisterRefusedError(RegisterRefusal.OPENED_BY_ANOTHER);
  return register;
}
