/** Who sells on this device's register, as far as the device knows. Without a register: nobody. */
export type SellingSession = 'no register' | 'ours' | 'elsewhere' | 'unknown';

/** What a device learns about its register. */
export type SessionNews =
  /** the device has gone on to a register, or to another one */
  | 'register taken'
  | 'register left'
  /** the answers of the back end to a booking */
  | 'yes'
  | 'no'
  | 'no answer'
  /** the cashier took the register from the other device, and the back end didn't answer */
  | 'taken without an answer'
  /** another device has announced itself, and no "yes" came since */
  | 'announced elsewhere';

/** Only a "no" or an announcement stops a cashier: whoever gets no answer goes on as before. */
export function afterNews(session: SellingSession, news: SessionNews): SellingSession {
  if (news === 'register taken') return 'unknown';
  if (news === 'register left' || session === 'no register') return 'no register';
  switch (news) {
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
