/**
 * Which device is selling on this device's register. "ours" means this device, and "elsewhere" means another one.
 * "unknown" means that the back end hasn't answered this question yet.
 */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** An event that can change which device is selling on the register. */
export type RegisterEvent =
  /** This device has started to use a register, or has changed to another register. */
  | 'register taken'
  | 'register left'
  /**
   * The back end's answer when this device has asked to book the register. "no" means that another device has booked
   * it, and "no answer" that the request failed.
   */
  | 'yes'
  | 'no'
  | 'no answer'
  /** The cashier has taken over the register from another device, but the back end hasn't confirmed this. */
  | 'taken without an answer'
  /**
   * A notification says that another device is selling on the register. This device has asked the back end whether
   * this is still true, but the answer didn't arrive in time.
   */
  | 'announced elsewhere';

/**
 * Returns which device is selling on the register after an event. In the state "elsewhere", another device is selling,
 * and the sell page is locked. The event "no answer" doesn't change the state, so a lost connection doesn't interrupt a
 * cashier who is selling.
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
