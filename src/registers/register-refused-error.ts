import { RegisterStatus } from '../core/app-enums';
import type { Register } from './register-types';

/** The reasons why a user can't sell on a register. The user sees these texts. */
export const RegisterRefusal = {
  OPENED_BY_ANOTHER: 'Register is already opened by another user',
  INACTIVE: 'This register is inactive',
  GONE: 'This register no longer exists',
  /**
   * A closed register is only a problem if the device is already using it. Otherwise, the user can open the register.
   */
  CLOSED: 'Your register has been closed',
} as const;
export type RegisterRefusal = (typeof RegisterRefusal)[keyof typeof RegisterRefusal];

export class RegisterRefusedError extends Error {
  constructor(override readonly message: RegisterRefusal) {
    super(message);
  }
}

/**
 * Returns the register if the user can sell on it or can open it. Otherwise throws a `RegisterRefusedError`. Pass the
 * register as the back end has just sent it, or `undefined` if it doesn't exist.
 */
export function requireUsable(register: Register | undefined, userId: number): Register {
  if (!register) throw new RegisterRefusedError(RegisterRefusal.GONE);
  if (register.status === RegisterStatus.INACTIVE) throw new RegisterRefusedError(RegisterRefusal.INACTIVE);
  if (register.status === RegisterStatus.OPENED && register.openedByUserId !== userId)
    throw new RegisterRefusedError(RegisterRefusal.OPENED_BY_ANOTHER);
  return register;
}
