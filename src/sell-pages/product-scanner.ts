import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { BarcodeService } from '../app/scanning/barcode-service';
import { isTablet } from '../components/page/is-tablet';
import { CommonService } from '../core/common-service';
import { BarcodeScanner } from '../platform/barcode-scanner';
import { ScreenOrientation } from '../platform/screen-orientation';
import { AddProductService } from './add-product-service';
import { CodeLookUpService } from './code-look-up-service';

/** Time to take the goods away from the camera. */
const PAUSE_MS = 2_000;

/** The camera of one sell screen, which provides it: what it reads goes into the cart, one after the other. */
@Injectable()
export class ProductScanner {
  private readonly camera = inject(BarcodeScanner);
  private readonly permission = inject(BarcodeService);
  private readonly orientation = inject(ScreenOrientation);
  private readonly codes = inject(CodeLookUpService);
  private readonly adding = inject(AddProductService);
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  readonly isActive = signal(false);
  private pause: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  async start(): Promise<void> {
    if (this.isActive()) return;
    const permission = await this.permission.checkPermission();
    if (permission === 'denied') return this.permission.showPermissionAlert();
    if (permission !== 'granted') return this.common.errorMessage(this.text('permission denied'));

    this.isActive.set(true);
    if (!isTablet()) void this.orientation.lock('portrait');
    try {
      await this.camera.start((content) => void this.sell(content));
    } catch (error) {
      console.error('The camera doesn’t start.', error);
      this.stop();
      await this.common.failureMessage();
    }
  }

  stop(): void {
    if (!this.isActive()) return;
    this.isActive.set(false);
    clearTimeout(this.pause);
    this.camera.stop();
    if (!isTablet()) void this.orientation.unlock();
  }

  /** Sells what a code stands for; it may have been typed where there is no camera. */
  async sell(content: string): Promise<void> {
    this.camera.pause();
    clearTimeout(this.pause);
    try {
      await this.addCoded(content);
    } catch (error) {
      console.error(`${content} can’t be looked up.`, error);
      await this.common.failureMessage();
    } finally {
      this.pause = setTimeout(() => this.camera.resume(), PAUSE_MS);
    }
  }

  private async addCoded(content: string): Promise<void> {
    if (!content) return this.common.errorMessage(this.text('Data not found'));
    this.common.logEvent('search_product', { action: 'scan' });
    // Some labels have a name in front of the code.
    const [first = '', second] = content.split(' ');
    const found = await this.codes.find(second ?? first);
    if (!found) {
      const text = this.text('You cannot sell because the product is not exist in the inventory');
      return this.common.errorMessage(text);
    }
    this.common.sendAddEventBySearchOrScan(found.variant, 'add_by_scan');
    if (await this.adding.add(found.variant, found.quantity))
      await this.common.normalMessage(this.text('Item added'));
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
