import { inject } from '@angular/core';
import type { ActivatedRoute, ResolveFn } from '@angular/router';
import type { MerchantRecord } from './merchant-record';
import { parseJson } from '../storage/parse-json';
import { SignedInUser } from './signed-in-user';

/** Gives a page the signed-in user as route data `user`: the record as JSON, or null. */
export const UserResolver: ResolveFn<string | null> = async () => {
  const user = await inject(SignedInUser).find();
  return user && JSON.stringify(user);
};

/** The record that `UserResolver` gave the page. */
export function userOf(route: ActivatedRoute): MerchantRecord | null {
  return parseJson<MerchantRecord>(route.snapshot.data.user as string | null);
}
