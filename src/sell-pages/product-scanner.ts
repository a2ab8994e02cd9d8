import { DestroyRef, inject, Injectable } from '@angular/core';
import { CodeScanner } from '../scanning/code-scanner';
import { CommonService } from '../core/common-service';
import { injectText } from '../core/text/inject-text';
import { BarcodeScanner } from '../platform/device/barcode-scanner';
import { StartedAdds } from '../sale/cart/adding/started-adds';
import { AddProductService } from './add-product-service';
import { CodeLookUpService } from './search/code-look-up-service';

/** Time to take the goods away from the camera. */
const PAUSE_MS = 2_000;

/** The camera of one sell screen, which provides it: what it reads goes into the cart, one after the other. */
@Injectable()
export class ProductScanner {
  private readonly camera = inject(BarcodeScanner);
  private readonly codes = inject(CodeLookUpService);
  private readonly adding = inject(AddProductService);
  private readonly started = inject(StartedAdds);
  private readonly common = inject(CommonService);
  private readonly text = injectText();

  private readonly scanner = new CodeScanner();
  readonly isActive = this.scanner.isActive;
  private pause: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.pause));
  }

  start(): Promise<void> {
    return this.scanner.start((content) => void this.sell(content));
  }

  stop(): void {
    clearTimeout(this.pause);
    this.scanner.stop();
  }

  /** Sells what a code stands for; it may have been typed where there is no camera. */
  async sell(content: string): Promise<void> {
    this.camera.pause();
    clearTimeout(this.pause);
    if (!content) await this.common.errorMessage(this.text('Data not found'));
    else if (await this.add(content)) await this.common.normalMessage(this.text('Item added'));
    this.pause = setTimeout(() => this.camera.resume(), PAUSE_MS);
  }

  private add(content: string): Promise<boolean> {
    this.common.logEvent('search_product', { action: 'scan' });
    // Some labels have a name in front of the code.
    const [first = '', second] = content.split(' ');
    const code = second || first;
    return this.started.start({ name: code }, async (cart) => {
      const found = await this.codes.find(code);
      if (!found) return this.started.miss({ name: code, isUnknown: true });
      this.common.sendAddEventBySearchOrScan(found.variant, 'add_by_scan');
      return this.adding.add(found.variant, found.quantity, cart);
    });
  }
}
