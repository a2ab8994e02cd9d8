/**
 * Which device is using the register that is chosen on this device: this device ("ours") or another one ("elsewhere").
 * "unknown" means that the back end hasn't answered yet, and "no register" that no register is chosen.
 */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** An event that can change which device is using the register. */
export type RegisterEvent =
  /** This device has started to use a register, or has changed to another register. */
  | 'register taken'
  | 'register left'
  /**
   * The back end's answer to this device's request to use the register. "no" means that another device is using it, and
   * "no answer" that the request failed.
   */
  | 'yes'
  | 'no'
  | 'no answer'
  /** The cashier has taken over the register from another device, but the back end hasn't confirmed this. */
  | 'taken without an answer'
  /**
   * A notification says that another device has taken over the register. This device asked the back end to confirm
   * that, but got no answer in time.
   */
  | 'announced elsewhere';

/**
 * Returns the new state of this device's register session after `event`. In the state "elsewhere", another device is
 * using the register, and the sell page is locked. The event "no answer" doesn't change the state, so a lost connection
 * doesn't interrupt a cashier in the middle of a sale.
 */
export function nextSession(session: SellingSession, event: RegisterEvent): SellingSession {
  if (event === 'register taken') return 'unknown';
  if (event === 'register left' || session === 'no register') return 'no register';
  switch (event) {
    case 'yes':
      return 'ours';
    case 'no':
    case 'announced elsewhere':
      return 'elsewhere';
    case 'taken without an answer':
      return 'unknown';
    case 'no answer':
      return session;
  }
}
