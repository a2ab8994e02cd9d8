import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { SecureStorageService } from '../storage/secure-storage-service';
import { SecureKey } from '../storage/storage-keys';
import { StorageService } from '../storage/storage-service';
import { signInPage } from './sign-in-page';

/** For pages of a signed-in user, who stays one without a network, and while an expired token can't be renewed. */
export const requireSignIn: CanActivateFn = async () => {
  const [router, storage] = [inject(Router), inject(StorageService)];
  const user = await inject(SecureStorageService).getItem(SecureKey.user);
  return user !== null || router.parseUrl(signInPage(storage));
};
