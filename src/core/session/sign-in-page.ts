import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/**
 * Returns the URL of the page where signing in starts. On a new device, this is the page for choosing a language,
 * because the user has to choose one before signing in.
 */
export function signInPage(storage: StorageService): string {
  return storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language';
}
