import { LayoutType } from '../core/app-enums';
import { LocalKey } from '../core/storage/storage-keys';
import type { StorageService } from '../core/storage/storage-service';

/** Returns the URL of the sell page with the layout of the device's register. */
export function sellPageUrl(storage: StorageService): '/custom-sell' | '/classic-sell' {
  return storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED ? '/custom-sell' : '/classic-sell';
}
