import { DestroyRef, inject, Injectable } from '@angular/core';
import { OverlayService } from '../components/overlays/overlay-service';
import { MessageService } from '../core/messages/message-service';
import { PrecisionMath } from '../core/money/precision-math';
import { UsageEvents } from '../core/session/usage-events';
import { injectText } from '../core/text/inject-text';
import { BarcodeScanner } from '../platform/device/barcode-scanner';
import { type MissedProduct, PendingProducts, type TargetCart } from '../sale/cart/adding/pending-products';
import { QuotationUnderWay } from '../sale/cart/quotation-under-way';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { CodeScanner } from '../scanning/code-scanner';
import { UNREADABLE } from '../scanning/typed-keys';
import { AddProductService } from './add-product-service';
import { CodeLookUpService } from './search/code-look-up-service';
import { ProductSearch } from './search/product-search';

/**
 * How long the camera pauses after a scan. The cashier needs this time to take the product away. Otherwise the camera
 * would scan it again.
 */
const PAUSE_MS = 2_000;

/**
 * Adds scanned products to the cart. The cashier scans them with the camera or with a handheld scanner. Each sell page
 * has its own instance of this class.
 */
@Injectable()
export class ProductScanner {
  private readonly camera = inject(BarcodeScanner);
  private readonly codes = inject(CodeLookUpService);
  private readonly search = inject(ProductSearch);
  private readonly adding = inject(AddProductService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly cart = inject(SaleCartService);
  private readonly quotation = inject(QuotationUnderWay);
  private readonly overlays = inject(OverlayService);
  private readonly messages = inject(MessageService);
  private readonly usage = inject(UsageEvents);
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

  /**
   * Adds a product to the cart. `content` is the code that the camera has read. On a device without a camera, it is the
   * code that the cashier has typed.
   */
  async sell(content: string): Promise<void> {
    this.camera.pause();
    clearTimeout(this.pause);
    if (!content) await this.messages.error(this.text('Data not found'));
    else if (await this.add(content)) await this.messages.normal(this.text('Item added'));
    this.pause = setTimeout(() => this.camera.resume(), PAUSE_MS);
  }

  /**
   * Adds the product with this code to the cart. If the code is unreadable or a dialog is open, the product can't be
   * added. The sell page then shows the product in the list of missed products, and the cashier can go on scanning.
   */
  sellFromHandScanner(code: string): void {
    if (code.includes(UNREADABLE)) {
      this.pendingProducts.reportMissed({ name: code });
      return;
    }
    this.search.isOpen.set(false);
    void this.addCode(code, this.nextCart());
  }

  /**
   * Adds all pieces of a product that couldn't be added before, as if the cashier scanned them again. If there is still
   * no product with this code, searches for similar ones. The search also offers to create the product.
   */
  async sellMissed({ name, quantity, pieces }: MissedProduct): Promise<void> {
    this.pendingProducts.takeFromMissed(name, quantity);
    await Promise.all(pieces.map((piece) => this.addCode(piece.code, undefined, piece.quantity)));
    // A product that wasn't found is listed under its code.
    const isUnknown = pieces.some(({ code }) => code === name);
    const isMissedAgain = this.pendingProducts.missedProducts().some((missed) => missed.name === name);
    if (!isUnknown || !isMissedAgain) return;
    this.search.isOpen.set(true);
    this.search.type(name);
    this.search.search();
  }

  /**
   * Returns the ID of the cart to which a scanned product should be added. Waits first until any running payment has
   * finished and any quotation has loaded. Returns `undefined` if a dialog is then open, because the product can't be
   * added.
   */
  private async nextCart(): Promise<string | undefined> {
    await this.quotation.whenOver();
    await this.overlays.whenIdle();
    return this.overlays.inFront() === 'nothing' ? this.cart.saleId() : undefined;
  }

  private add(content: string): Promise<boolean> {
    // Some labels have a name before the code, separated by a space.
    const [first = '', second] = content.split(' ');
    return this.addCode(second || first);
  }

  private addCode(code: string, cart?: TargetCart, quantity = 1): Promise<boolean> {
    this.usage.log('search_product', { action: 'scan' });
    this.search.clearForScan();
    const add = async (meant: TargetCart) => {
      const found = await this.codes.find(code);
      if (!found) return this.pendingProducts.reportMissed({ name: code, quantity });
      this.usage.addedBySearchOrScan(found.variant, 'add_by_scan');
      return this.adding.add(found.variant, PrecisionMath.multiply(found.quantity, quantity), meant);
    };
    return this.pendingProducts.start(code, add, cart);
  }
}
