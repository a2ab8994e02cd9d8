import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { filter, first, map } from 'rxjs';
import { SellType } from '../core/app-constants';
import { OnlineOfflineService } from '../core/connection/online-offline-service';
import { MessageService } from '../core/messages/message-service';
import { UsageEvents } from '../core/session/usage-events';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { injectText } from '../core/text/inject-text';
import { navigationEnded } from '../core/timing/navigation-ended';
import { RetryDelay } from '../core/timing/retry-delay';
import { VariantCacheService } from '../offline/catalogue/variants/variant-cache-service';
import { LastNumbersService } from '../payment/offline/last-numbers-service';
import { AppState } from '../platform/device/app-state';
import { QuotationCartService } from '../quotations/conversion/quotation-cart-service';
import { PendingProducts } from '../sale/cart/adding/pending-products';
import { OfferService } from '../sale/cart/promotions/offer-service';
import { QuotationUnderWay } from '../sale/cart/quotation-under-way';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { setAllStoreUsers } from '../sale/look-ups/dashboard-state-actions';
import { SellService } from '../sale/sell-service';
import { ShopSettings } from '../state/shop-settings';
import { SaleDialogs } from './sale-dialogs';

const [FIRST_PAUSE_MS, MAX_PAUSE_MS] = [2_000, 5 * 60_000];

/**
 * The sell page has two versions: one with a list layout and one with a tile layout. This class contains the logic that
 * they share. Each version has its own instance.
 */
@Injectable()
export class SellScreen {
  private readonly store = inject(Store);
  private readonly storage = inject(StorageService);
  private readonly usage = inject(UsageEvents);
  private readonly messages = inject(MessageService);
  private readonly text = injectText();
  private readonly connection = inject(OnlineOfflineService);
  private readonly products = inject(VariantCacheService);
  private readonly sell = inject(SellService);
  private readonly settings = inject(ShopSettings);
  private readonly cart = inject(SaleCartService);
  private readonly offers = inject(OfferService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly dialogs = inject(SaleDialogs);
  private readonly quotations = inject(QuotationCartService);
  private readonly quotation = inject(QuotationUnderWay);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);

  private readonly isOnline = this.connection.online;
  readonly isOffline = computed(() => !this.isOnline());
  /**
   * Whether products can be added to the cart. Without a network, this is only possible if the user has turned on
   * offline mode in the settings.
   */
  readonly canSell = computed(() => this.isOnline() || this.connection.offlineMode());
  /** Whether this page is open and no other page covers it. */
  readonly isInFront = signal(false);

  /**
   * Whether the cart has a line with a price that isn't allowed, such as a price below cost. The customer can't pay
   * until this price is corrected.
   */
  readonly hasRefusedLines = computed(() => this.cart.totals().refusedLines.length > 0);
  /**
   * True from the moment when the payment page or the cart summary starts to open until it is closed. Prevents a second
   * tap from opening another page.
   */
  readonly isPageOpening = signal(false);

  private registerId: string | null | undefined;
  /**
   * Whether the shop's settings have to be loaded again as soon as there is a network. Until then, the app uses the
   * settings that are stored on the device.
   */
  private mustLoadSettings = false;
  private readonly settingsPause = new RetryDelay(FIRST_PAUSE_MS, MAX_PAUSE_MS);
  private isWholesaleWanted = false;

  constructor() {
    // Ask the browser to keep the stored data permanently. Otherwise, it may delete products and unsent sales when the
    // device runs out of space.
    if (isSecureContext) void navigator.storage.persist();
    this.connection.connectionChanged.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => {
      this.sell.syncOfflineData();
      if (this.mustLoadSettings) void this.loadSettings();
    });
    // Load the shop's settings again when the user returns to the app, because they may have changed in the meantime.
    this.destroyRef.onDestroy(inject(AppState).onChange((isActive) => isActive && this.renewSettings()));
    inject(LastNumbersService).syncInvoiceCount();
    effect(() => this.keepPriceMode());
    this.destroyRef.onDestroy(() => this.settingsPause.cancel());
    inject(ActivatedRoute)
      .queryParamMap.pipe(
        map((query) => parseInt(query.get('quotationId') ?? '', 10)),
        filter((id) => id > 0),
        takeUntilDestroyed(),
      )
      .subscribe((id) => void this.quotation.track(this.takeQuotation(id)));
  }

  /**
   * Marks the sell page as visible, and returns whether the user has switched to another register since the last call.
   * Call this each time the page appears.
   */
  enter(): boolean {
    this.isInFront.set(true);
    const { stockLocationId } = this.sell.sellingPoint;
    void this.products.loadOfflineData(stockLocationId);
    const isHere = (location: number | undefined) => location === stockLocationId;
    if (this.isOnline()) this.offers.waitFor(this.products.storedPromotionLocation.pipe(first(isHere)));

    const registerId = this.storage.getItem(LocalKey.registerId);
    if (registerId === this.registerId) return false;
    this.registerId = registerId;
    this.isWholesaleWanted = false;
    this.store.dispatch(new setAllStoreUsers());
    this.renewSettings();
    return true;
  }

  async openPayment(): Promise<void> {
    await this.openWhenCartIsComplete(async () => !this.hasRefusedLines() && (await this.dialogs.pay()));
  }

  async openSummary(): Promise<void> {
    await this.openWhenCartIsComplete(() => this.dialogs.showSummary());
  }

  /**
   * Opens the payment page or the summary of the cart. First waits until all products that were tapped or scanned are
   * in the cart.
   */
  private async openWhenCartIsComplete(page: () => Promise<boolean>): Promise<void> {
    if (this.isPageOpening()) return;
    this.isPageOpening.set(true);
    try {
      if (!(await this.pendingProducts.whenAllAdded())) return;
      // Wait until all changes to the cart are complete, so that `openPayment` checks the final prices. It doesn't open
      // the payment page if a price isn't allowed, for example because it is below cost.
      await this.cart.snapshot();
      // `page` returns `true` if the customer has paid. The payment has then already emptied the cart. Don't empty it
      // here, because it may already contain products for the next customer.
      if (!this.cart.isEmpty() && (await page())) this.usage.log('sell_completed', {});
    } finally {
      this.isPageOpening.set(false);
    }
  }

  /**
   * Loads the quotation whose ID is in the URL into the cart. Removes the ID from the URL first. Otherwise, reloading
   * the page would load the quotation again, into the next customer's cart.
   */
  private async takeQuotation(id: number): Promise<void> {
    await navigationEnded(this.router);
    const address = this.router.parseUrl(this.router.url);
    delete address.queryParams.quotationId;
    await this.router.navigateByUrl(address, { replaceUrl: true });
    await this.quotations.fetchAndSetQuotation(id);
  }

  /** Loads the shop's settings again, either at once or as soon as there is a network. */
  private renewSettings(): void {
    this.mustLoadSettings = true;
    if (this.isOnline()) void this.loadSettings();
  }

  /**
   * Loads the shop's settings in the background. Until they arrive, the app uses the settings that were stored on the
   * device earlier.
   */
  private async loadSettings(): Promise<void> {
    this.mustLoadSettings = false;
    this.settingsPause.cancel();
    const isAnswered = await this.settings.refresh();
    if (!isAnswered && !this.destroyRef.destroyed)
      this.settingsPause.schedule(() => void this.loadSettings());
  }

  /**
   * Switches an empty cart from wholesale to retail prices when the network fails, because wholesale prices can't be
   * used offline. Switches back when the network returns. A cart with products keeps its prices.
   */
  private keepPriceMode(): void {
    const isOffline = this.isOffline();
    if (!this.cart.isEmpty()) return;
    const priceMode = this.cart.priceMode();
    if (isOffline && priceMode === SellType.Wholesale) {
      this.isWholesaleWanted = true;
      void this.cart.setPriceMode(SellType.Retail);
      const text = this.text('No internet: you can only sell at retail prices');
      void untracked(() => this.messages.warning(text));
    } else if (!isOffline && this.isWholesaleWanted) {
      this.isWholesaleWanted = false;
      void this.cart.setPriceMode(SellType.Wholesale);
    }
  }
}
