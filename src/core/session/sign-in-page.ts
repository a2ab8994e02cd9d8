import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/** Returns the URL at which a user signs in. On a new device, the user chooses a language first. */
export function signInPage(storage: StorageService): string {
  return storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language';
}
