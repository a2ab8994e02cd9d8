import type { Merchant, User } from '../state';

/** The signed-in user and their merchant. Routes under `/api` read them from `c.var.user` and `c.var.merchant`. */
export interface Identified {
  Variables: { user: User; merchant: Merchant };
}
