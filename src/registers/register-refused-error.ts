import { RegisterStatus } from '../core/app-enums';
import type { Register } from './register-types';

/** The reasons why a user can't use a register, as shown to the user. */
export const RegisterRefusal = {
  OPENED_BY_ANOTHER: 'Register is already opened by another user',
  INACTIVE: 'This register is inactive',
  GONE: 'This register no longer exists',
  /**
   * Only shown if the register was closed while this device was using it. Choosing a register that is already closed
   * doesn't cause this error, because the user can simply open it.
   */
  CLOSED: 'Your register has been closed',
} as const;
export type RegisterRefusal = (typeof RegisterRefusal)[keyof typeof RegisterRefusal];

export class RegisterRefusedError extends Error {
  constructor(
    override readonly message: RegisterRefusal,
    /** The user who has opened the register, if the register belongs to another user. */
    readonly openedByUserId?: number | null,
  ) {
    super(message);
  }
}

/**
 * Returns the register if the user can sell on it or can open it. Otherwise throws a `RegisterRefusedError`.
 *
 * Load the register from the back end just before the call, because a stored copy may be outdated. Pass `undefined` if
 * the register no longer exists.
 */
export function requireUsable(register: Register | undefined, userId: number): Register {
  if (!register) throw new RegisterRefusedError(RegisterRefusal.GONE);
  if (register.status === RegisterStatus.INACTIVE) throw new RegisterRefusedError(RegisterRefusal.INACTIVE);
  if (register.status === RegisterStatus.OPENED && register.openedByUserId !== userId)
    throw new RegisterRefusedError(RegisterRefusal.OPENED_BY_ANOTHER, register.openedByUserId);
  return register;
}
