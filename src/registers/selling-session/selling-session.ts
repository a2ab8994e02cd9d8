/**
 * Whether this device or another one sells on the register that this device uses. "elsewhere" means another device, and
 * "unknown" that the back end hasn't said which one it is.
 */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** An event after which the `SellingSession` may change. */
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
  /** The cashier has taken over the register from another device, but the back end hasn't answered. */
  | 'taken without an answer'
  /** Another device has announced that it sells on the register, and the back end hasn't contradicted this. */
  | 'announced elsewhere';

/**
 * Returns the new state after an event. The cashier can sell in every state except "elsewhere". So if the back end
 * doesn't answer, a cashier who was able to sell can continue.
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
