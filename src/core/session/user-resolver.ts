import { inject } from '@angular/core';
import type { ActivatedRoute, ResolveFn } from '@angular/router';
import { parseJson } from '../storage/parse-json';
import type { MerchantRecord } from './merchant-record';
import { SignedInUser } from './signed-in-user';

/**
 * Adds the signed-in user's record to a page's route data, as JSON under the name `user`. The value is `null` if no
 * user is signed in.
 */
export const UserResolver: ResolveFn<string | null> = async () => {
  const user = await inject(SignedInUser).load();
  return user && JSON.stringify(user);
};

/** Returns the user record that `UserResolver` has added to the page's route data. */
export function userOf(route: ActivatedRoute): MerchantRecord | null {
  return parseJson<MerchantRecord>(route.snapshot.data.user as string | null);
}
