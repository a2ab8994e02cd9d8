import { LocalKey } from '../storage/storage-keys';
import type { StorageService } from '../storage/storage-service';

/**
 * Returns the URL of the sign-in page. If no language has been chosen on this device, returns the URL of the page for
 * choosing a language.
 */
export function signInPage(storage: StorageService): string {
  return storage.getItem(LocalKey.language) ? '/auth/login' : '/auth/select-language';
}
