import type { Merchant, User } from '../state';

/** What the token check leaves behind for every handler under `/api`. */
export interface Identified {
  Variables: { user: User; merchant: Merchant };
}
