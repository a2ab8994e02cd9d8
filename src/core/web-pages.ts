import { inject, Service } from '@angular/core';
import { InAppBrowser } from '../platform/device/in-app-browser';
import { LocalKey } from './storage/storage-keys';
import { StorageService } from './storage/storage-service';

@Service()
export class WebPages {
  private readonly browser = inject(InAppBrowser);
  private readonly storage = inject(StorageService);

  /** Opens the URL. If the app is in Arabic, the browser's buttons are mirrored. */
  async open(url: string): Promise<void> {
    await this.browser.open(url, { mirrored: this.storage.getItem(LocalKey.language) !== 'en' });
  }
}
