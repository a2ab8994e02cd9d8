/** Which device sells on this device's register, as far as this device knows. */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** What a device can learn about its register. */
export type RegisterEvent =
  /** The device has started to use a register, or has changed to another one. */
  | 'register taken'
  | 'register left'
  /** The back end's answer to a booking: "yes", "no", or none at all. */
  | 'yes'
  | 'no'
  | 'no answer'
  /** The cashier took the register from another device, but the back end didn't answer. */
  | 'taken without an answer'
  /** Another device has announced that it sells on the register, and the back end hasn't said otherwise since. */
  | 'announced elsewhere';

/**
 * Returns the state after the news. Only a "no" or an announcement stops the cashier from selling. Without an answer,
 * the cashier can go on.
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
