import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/** Where somebody signs in. A new device is asked for its language first. */
export function signInPage(storage: StorageService): string {
  return storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language';
}
