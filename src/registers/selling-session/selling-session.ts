/** Which device is selling on the register: "ours" means this device, and "elsewhere" means another device. */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** An event that can change which device is selling on the register. */
export type RegisterEvent =
  /** This device has started to use a register, or has changed to another register. */
  | 'register taken'
  | 'register left'
  /** Whether the back end lets this device sell on the register. "no answer" means that the request failed. */
  | 'yes'
  | 'no'
  | 'no answer'
  /** The cashier has taken over the register from another device, but the back end hasn't confirmed this. */
  | 'taken without an answer'
  /** Another device says that it is selling on the register, and the back end hasn't denied this in time. */
  | 'announced elsewhere';

/** Returns which device is selling on the register after an event. */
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
      // A lost connection must not interrupt a cashier who is selling.
      return session;
  }
}
