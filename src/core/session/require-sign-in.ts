import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { StorageService } from '../storage/storage-service';
import { signInPage } from './sign-in-page';
import { SignedInUser } from './signed-in-user';

/**
 * Opens a page only if a user is signed in. Otherwise, opens the sign-in page. This check uses only data on the device,
 * so it also works offline.
 */
export const requireSignIn: CanActivateFn = async () => {
  const [router, storage] = [inject(Router), inject(StorageService)];
  const user = await inject(SignedInUser).load();
  return user !== null || router.parseUrl(signInPage(storage));
};
