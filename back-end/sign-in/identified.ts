import type { Merchant, User } from '../state';

/** The user and the merchant that the token check provides to all routes under `/api`. */
export interface Identified {
  Variables: { user: User; merchant: Merchant };
}
