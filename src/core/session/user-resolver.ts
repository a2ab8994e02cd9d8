import { inject } from '@angular/core';
import type { ActivatedRoute, ResolveFn } from '@angular/router';
import type { MerchantRecord } from './merchant-record';
import { parseJson } from '../storage/parse-json';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';

/** Gives a page the signed-in user as route data `user`: the stored record's text, or null. */
export const UserResolver: ResolveFn<string | null> = () =>
  inject(SecureStorageService).getItem(SecureKey.user);

/** The record that `UserResolver` gave the page. */
export function userOf(route: ActivatedRoute): MerchantRecord | null {
  return parseJson<MerchantRecord>(route.snapshot.data.user as string | null);
}
