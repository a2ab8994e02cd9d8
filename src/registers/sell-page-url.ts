import { LayoutType } from '../core/app-enums';
import { LocalKey } from '../core/storage/storage-keys';
import type { StorageService } from '../core/storage/storage-service';

/** The sell page exists with two layouts. Returns the URL of the one that the device's register uses. */
export function sellPageUrl(storage: StorageService): '/custom-sell' | '/classic-sell' {
  return storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED ? '/custom-sell' : '/classic-sell';
}
