import type { Merchant, User } from '../state';

/** The signed-in user and their merchant. `identify` makes both available to all routes under `/api`. */
export interface Identified {
  Variables: { user: User; merchant: Merchant };
}
