/*
 * Connects the cart, the product search, the scanner and the sale dialogs to the template, and
 * follows the page events of Ionic. The component provides the scanner, the search and the screen
 * state itself, so each instance of the page has its own, while the cart comes from outside. Ionic
 * can keep a page alive behind another one, so work that belongs to a single visit is in the enter
 * and leave hooks, not in the constructor.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline, trashOutline } from 'ionicons/icons';
import { SteadyHeightComponent } from '../components/page/steady-height-component';
import { StateComponent } from '../components/state-component';
import { SwipeRowComponent } from '../components/swipe-row-component';
import { AnnouncementService } from '../core/announcements/announcement-service';
import { UsageEvents } from '../core/session/usage-events';
import { OnboardBannerComponent } from '../payment/onboarding/onboard-banner-component';
import type { CartLine } from '../sale/cart/cart-line';
import { CartQuestions } from '../sale/cart/cart-questions';
import { injectMayDelete } from '../sale/cart/checks/inject-may-delete';
import { SaleCartService } from '../sale/cart/sale-cart-service';
import { ScanboxComponent } from '../scanning/scanbox-component';
import { PrinterStatusService } from './printer-status-service';
import { ProductScanner } from './product-scanner';
import { SaleDialogs } from './sale-dialogs';
import { FoundProductsComponent } from './search/found-products-component';
import { ProductSearch } from './search/product-search';
import { SellFooterComponent } from './sell-footer-component';
import { SellHeaderComponent } from './sell-header-component';
import { SellScreen } from './sell-screen';
import { SaleLineComponent } from './summary/sale-line-component';

/**
 * The sell page in the list layout. It shows the products in the cart as a list. To add a product, the cashier searches
 * for it or scans it.
 */
@Component({
  selector: 'app-classic-sell',
  templateUrl: './classic-sell-page.html',
  styles: `
    .lines:not([hidden]) {
      display: contents;
    }

    .hint {
      display: block;
      inline-size: 100%;
      min-block-size: 100%;
      padding: 0;
      border: 0;
      background: none;
      font: inherit;
    }
  `,
  providers: [ProductScanner, ProductSearch, SellScreen],
  imports: [
    FoundProductsComponent,
    IonContent,
    OnboardBannerComponent,
    SaleLineComponent,
    ScanboxComponent,
    SellFooterComponent,
    SellHeaderComponent,
    StateComponent,
    SteadyHeightComponent,
    SwipeRowComponent,
    TranslatePipe,
  ],
})
export class ClassicSellPage {
  protected readonly screen = inject(SellScreen);
  protected readonly search = inject(ProductSearch);
  protected readonly scanner = inject(ProductScanner);
  protected readonly printers = inject(PrinterStatusService);
  protected readonly cart = inject(SaleCartService);
  protected readonly dialogs = inject(SaleDialogs);
  private readonly questions = inject(CartQuestions);
  private readonly usage = inject(UsageEvents);

  protected readonly icons = {
    delete: trashOutline,
    empty: cartOutline,
  };
  /**
   * Holds the tokens instead of the lines, so that a lookup still works after a line object has
   * been replaced by a new one with the same token.
   */
  protected readonly refusedLines = computed(
    () => new Set(this.cart.totals().refusedLines.map(({ cartToken }) => cartToken)),
  );
  /**
   * One line in the cart or some text in the search is enough to make this `false`.
   */
  protected readonly isBlank = computed(() => this.cart.isEmpty() && !this.search.hasText());
  protected readonly mayDelete = injectMayDelete();
  /**
   * Is `true` only from the end of the enter transition until the start of the leave transition,
   * so it stays `false` while the page is moving.
   */
  protected readonly isOpen = signal(false);

  constructor() {
    // Runs once for each instance of the page, not each time the cashier returns to it.
    inject(AnnouncementService).mayShow.next(true);
  }

  ionViewWillEnter(): void {
    // An open search survives the return to this page unless `enter()` returns `true`.
    if (this.screen.enter()) this.search.close();
    // Not awaited, so a slow printer check doesn't hold up the page.
    void this.printers.refresh();
  }

  ionViewDidEnter(): void {
    this.isOpen.set(true);
  }

  ionViewWillLeave(): void {
    this.isOpen.set(false);
    this.screen.isInFront.set(false);
    // Must run on every leave, because the page may stay alive in the background, where nothing
    // else here would stop the scanner.
    this.scanner.stop();
  }

  protected editLine(line: CartLine): void {
    this.usage.log('product_details', { name: line.name, sku: line.sku });
    void this.dialogs.editLine(line);
  }

  protected deleteLine(line: CartLine): void {
    // Checks the permission again at the moment of the tap. Without it, the call does nothing.
    if (this.mayDelete()) void this.questions.deleteLine(line);
  }
}
