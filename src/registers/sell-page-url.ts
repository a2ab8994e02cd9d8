import { LayoutType } from '../core/app-enums';
import { LocalKey } from '../core/storage/storage-keys';
import type { StorageService } from '../core/storage/storage-service';

/** Returns the URL of the sell page in the layout that this device's register uses: with tiles or with a list. */
export function sellPageUrl(storage: StorageService): '/custom-sell' | '/classic-sell' {
  return storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED ? '/custom-sell' : '/classic-sell';
}
