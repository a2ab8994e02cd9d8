import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/**
 * Returns the URL of the page for signing in. On a new device, this is the page on which the user first chooses a
 * language.
 */
export function signInPage(storage: StorageService): string {
  return storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language';
}
